import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { limiteSinCopia } from '@/core/conexion/limiteDeEspera.ts'
import { formatearCorto, formatearEnLista } from '@/core/dinero/formatearMoneda.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { type CifraDeTira, StatStrip } from '@/core/marco/StatStrip.tsx'
import { Apartado } from '@/reports/panel/Apartado.tsx'
import { type DiaDeSucursal, useDelDia } from '@/reports/panel/useDelDia.ts'

/** What left the house without being paid for. */
interface ControlDelDia {
  readonly anulados: number
  readonly anulados_monto: number
  readonly cortesias_caja_monto: number
  readonly consumo: Readonly<
    Partial<Record<'cortesia' | 'personal' | 'merma' | 'prueba', { readonly valor: number }>>
  >
  readonly cierres?: number
  readonly caja_diferencia: number
}

/** The day's leaks. Where they cannot be read the section stays away. */
export function ControlDeHoy(dia: DiaDeSucursal) {
  const { datos } = useDelDia('inicio-control', dia, leerControl)
  if (!datos) return null
  return (
    <Apartado titulo="Control de hoy">
      <StatStrip items={cifrasDeControl(datos)} />
    </Apartado>
  )
}

function cifrasDeControl(control: ControlDelDia): CifraDeTira[] {
  const { consumo, cierres = 0, caja_diferencia } = control
  return [
    {
      etiqueta: 'Anulados',
      valor: formatearEnLista(control.anulados_monto),
      nota: `${control.anulados} platillos`,
    },
    {
      etiqueta: 'Cortesías',
      valor: formatearEnLista(control.cortesias_caja_monto + (consumo.cortesia?.valor ?? 0)),
    },
    {
      // Whatever was cooked to be tried, the kitchen has eaten.
      etiqueta: 'Comida de personal',
      valor: formatearEnLista((consumo.personal?.valor ?? 0) + (consumo.prueba?.valor ?? 0)),
      ...(consumo.prueba && { nota: `${formatearEnLista(consumo.prueba.valor)} en pruebas` }),
    },
    { etiqueta: 'Merma', valor: formatearEnLista(consumo.merma?.valor ?? 0) },
    {
      etiqueta: 'Diferencia de caja',
      ...(cierres > 0 ? { valor: formatearCorto(caja_diferencia) } : { valor: '—', nota: 'Sin corte hoy' }),
      ...(caja_diferencia < 0 && { tono: 'destructive' }),
    },
  ]
}

async function leerControl(p_branch: string, p_fecha: string): Promise<ControlDelDia> {
  const { data } = await clienteBackend
    .rpc('control_del_dia', { p_company: idEmpresaActual() ?? '', p_branch, p_fecha })
    .abortSignal(limiteSinCopia())
    .throwOnError()
  return conForma<ControlDelDia>(data)
}
