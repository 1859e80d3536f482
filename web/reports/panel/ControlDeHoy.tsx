import { ChevronDown } from 'lucide-react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { type CifraDeTira, StatStrip } from '@/core/marco/StatStrip.tsx'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { cuantos } from '@/core/texto/cuantos.ts'
import { horaDeCaja } from '@/reports/caja/escribirCaja.ts'
import { Apartado } from '@/reports/panel/Apartado.tsx'
import { type DiaDeSucursal, useDelDia } from '@/reports/panel/useDelDia.ts'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { useHastaLaVista } from '@/ui/useHastaLaVista.tsx'

/** What left the house without being paid for. */
interface ControlDelDia {
  readonly anulados: number
  readonly anulados_monto: number
  readonly cortesias_caja_monto: number
  /** The part of them that was called a discount. */
  readonly descuentos_monto: number
  readonly consumo: Readonly<
    Partial<Record<'cortesia' | 'personal' | 'merma' | 'prueba', { readonly valor: number }>>
  >
  readonly cierres?: number
  readonly caja_diferencia: number
  readonly actos?: readonly Acto[]
}

/** What somebody took off an account, or gave away. */
interface Acto {
  readonly clase: 'anulado' | 'cortesia'
  readonly cuando: string
  readonly platillos: number
  readonly monto: number
  /** Voids always have one. */
  readonly motivo: string | null
  /** Null where nobody knows any more. */
  readonly quien: string | null
}

/** The day's leaks. Where they cannot be read the section stays away. */
export function ControlDeHoy(dia: DiaDeSucursal) {
  const { datos, falla } = useDelDia('inicio-control', dia, leerControl)
  const { hueco, medir } = useLugarGuardado('control-de-hoy', datos ? true : falla ? false : undefined)
  if (!datos) return hueco
  return (
    <Apartado ref={medir} titulo="Control de hoy">
      <StatStrip items={cifrasDeControl(datos)} />
      {datos.actos && datos.actos.length > 0 && <QuienYPorQue actos={datos.actos} />}
    </Apartado>
  )
}

function QuienYPorQue({ actos }: { readonly actos: readonly Acto[] }) {
  const { visibles, fin } = useHastaLaVista(actos, '', 'li')
  return (
    <details className="group rounded-xl border text-sm">
      <summary className="flex min-h-11 cursor-pointer list-none items-center justify-between gap-4 rounded-xl px-4 py-2.5 hover:bg-accent [&::-webkit-details-marker]:hidden">
        <span className="font-medium">Quién anuló o regaló desde ayer, y por qué</span>
        <ChevronDown aria-hidden className="size-4 text-muted-foreground group-open:rotate-180" />
      </summary>
      <ul ref={(lista) => mostrarQueSigue(lista)} className="max-h-80 divide-y overflow-y-auto border-t px-4">
        {visibles.map(({ clase, cuando, platillos, monto, motivo, quien }, lugar) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two dishes may be taken off at the same moment
          <li key={lugar} className="flex justify-between gap-4 py-2">
            <span className="min-w-0 wrap-anywhere">
              {clase === 'anulado' ? `Anulado (${platillos}): ${motivo}` : (motivo ?? 'Cortesía')}
              <span className="block text-muted-foreground">
                {quien ?? 'Desconocido'} · {horaDeCaja(cuando)}
              </span>
            </span>
            <span className="tabular-nums">{formatearMoneda(monto, 'lista')}</span>
          </li>
        ))}
        {fin}
      </ul>
    </details>
  )
}

function cifrasDeControl(control: ControlDelDia): CifraDeTira[] {
  const { consumo, cierres = 0, caja_diferencia } = control
  return [
    {
      etiqueta: 'Anulados',
      valor: formatearMoneda(control.anulados_monto, 'lista'),
      nota: cuantos(control.anulados, 'platillo'),
    },
    {
      etiqueta: 'Cortesías',
      valor: formatearMoneda(control.cortesias_caja_monto + (consumo.cortesia?.valor ?? 0), 'lista'),
      ...(control.descuentos_monto > 0 && {
        nota: `${formatearMoneda(control.descuentos_monto, 'lista')} en descuentos`,
      }),
    },
    {
      // Whatever was cooked to be tried, the kitchen has eaten.
      etiqueta: 'Comida de personal',
      valor: formatearMoneda((consumo.personal?.valor ?? 0) + (consumo.prueba?.valor ?? 0), 'lista'),
      ...(consumo.prueba && { nota: `${formatearMoneda(consumo.prueba.valor, 'lista')} en pruebas` }),
    },
    { etiqueta: 'Merma', valor: formatearMoneda(consumo.merma?.valor ?? 0, 'lista') },
    {
      etiqueta: 'Diferencia de caja',
      ...(cierres > 0
        ? { valor: formatearMoneda(caja_diferencia, 'corto') }
        : { valor: '—', nota: 'Sin corte hoy' }),
      ...(caja_diferencia < 0 && { tono: 'destructive' }),
    },
  ]
}

async function leerControl(p_branch: string, p_fecha: string): Promise<ControlDelDia> {
  const { data } = await clienteBackend
    .rpc('control_del_dia', { p_company: idEmpresaActual() ?? '', p_branch, p_fecha })
    .throwOnError()
  return conForma<ControlDelDia>(data)
}
