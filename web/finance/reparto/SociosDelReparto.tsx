/*
 * Lists the partners with the amount that each gets and lets an administrator remove or add them.
 * The amounts come ready in reparto; nothing is calculated here. Additions and removals are
 * written straight to the table, one partner at a time, so the percentages may pass through sums
 * other than 100. While they do, a warning explains why the distribution cannot be registered.
 */
import { Trash2 } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { borrarFila } from '@/core/backend/filas.ts'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import type { Reparto } from '@/finance/reparto/calcularReparto.ts'
import type { SocioGuardado } from '@/finance/reparto/leerReparto.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { leerImporte, limpiarImporte } from '@/ui/importe.ts'
import { Seccion } from '@/ui/Seccion.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'

interface SociosDelRepartoProps {
  readonly sucursal: string
  /**
   * Must be the same list, in the same order, that reparto was calculated from, since amounts are
   * matched to partners by position.
   */
  readonly socios: readonly SocioGuardado[]
  readonly reparto: Reparto
}

/** Who gets how much. */
export function SociosDelReparto({ sucursal, socios, reparto }: SociosDelRepartoProps) {
  const esAdmin = useAuth().role === 'admin'
  const { ocupado, borrar } = useEscritura()
  // Rounded to two decimals by the calculation, which makes the comparison with 100 dependable:
  // 33.33 + 33.33 + 33.34 counts as 100. Of 1000, those partners get 333.30, 333.30 and, as the
  // remainder, 333.40.
  const { sumaPorcentajes } = reparto
  return (
    <Seccion titulo={socios.length > 0 ? `Socios (suman ${sumaPorcentajes} %)` : 'Socios'}>
      {socios.length === 0 ? (
        <p className="text-sm text-pretty text-muted-foreground">
          Agrega a los socios con su porcentaje para ver cuánto le toca a cada uno.
        </p>
      ) : (
        <ul className="divide-y text-sm">
          {socios.map(({ id, nombre, porcentaje }, lugar) => (
            <li key={id} className="flex min-h-11 items-center gap-3">
              <span className="min-w-0 grow py-2 wrap-anywhere">
                {nombre} · {porcentaje} %
              </span>
              <span className="text-base font-semibold tabular-nums">
                {formatearMoneda(reparto.partes[lugar]?.monto)}
              </span>
              {esAdmin && (
                <BotonIcono
                  icono={Trash2}
                  etiqueta={`Quitar a ${nombre}`}
                  disabled={ocupado}
                  onClick={() =>
                    void borrar('¿Quitar a este socio del reparto?', () => borrarFila('reparto_socios', id))
                  }
                />
              )}
            </li>
          ))}
        </ul>
      )}
      {socios.length > 0 && sumaPorcentajes !== 100 && (
        <p className="text-sm text-warning">
          Los porcentajes deben sumar 100 % para poder registrar el reparto.
        </p>
      )}
      {esAdmin && <AltaDeSocio sucursal={sucursal} />}
    </Seccion>
  )
}

/**
 * The form for one new partner, with its own state, so typing here does not render the list again.
 * It reports nothing to the parent: the new partner shows up when the socios handed down include
 * it.
 */
function AltaDeSocio({ sucursal }: Pick<SociosDelRepartoProps, 'sucursal'>) {
  const [nombre, setNombre] = useState('')
  // Kept as text, so that a half-typed decimal stays as it is; porcentaje is read from it at each
  // render.
  const [escrito, setEscrito] = useState('')
  const agregar = useAltaUnica()
  const { ocupado, escribir } = useEscritura()
  const porcentaje = leerImporte(escrito)
  // Looks at the raw text, so even a name without a percentage counts as unfinished work.
  usePreguntarPorCambios(nombre !== '' || escrito !== '')
  // A name of blanks does not count, and the percentage must lie above 0 and at most at 100. The
  // sum with the other partners is not looked at here: adding 50 to an existing 60 is accepted and
  // shows as 110.
  const completo = nombre.trim() !== '' && porcentaje > 0 && porcentaje <= 100

  async function alEnviar(evento: FormEvent): Promise<void> {
    // Without this the browser would submit the form itself and reload the page.
    evento.preventDefault()
    const socio = { branch_id: sucursal, nombre: nombre.trim(), porcentaje }
    // An incomplete form stops before anything is written. The fields are emptied only after a
    // successful write, so a failed one leaves the text there to try again.
    if (!completo || !(await escribir(() => agregar('reparto_socios', socio, socio)))) return
    setNombre('')
    setEscrito('')
  }

  return (
    <form className="flex gap-2" onSubmit={(evento) => void alEnviar(evento)}>
      <Entrada
        aria-label="Nombre"
        placeholder="Nombre"
        maxLength={60}
        value={nombre}
        onChange={({ target }) => setNombre(target.value)}
      />
      <Entrada
        aria-label="%"
        placeholder="%"
        inputMode="decimal"
        autoComplete="off"
        className="w-20 shrink-0 text-right"
        value={escrito}
        onChange={({ target }) => setEscrito(limpiarImporte(target.value))}
      />
      <Button type="submit" variant="outline" ocupado={ocupado} disabled={!completo}>
        Agregar
      </Button>
    </form>
  )
}
