/*
 * Draws one section for each rule, with a counter and a row with plus and minus buttons for each
 * of its options. It holds no state: the counts come in as `eleccion`, a press has
 * `cambiarEleccion` work out the next choice, and that goes up through `onCambio`. The screen
 * changes once the caller passes the new choice back in.
 */
import { Minus, Plus } from 'lucide-react'
import {
  type Armado,
  cambiarEleccion,
  type EleccionArmado,
  elegidosDe,
  opcionesDe,
} from '@/menu/armado/Armado.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface SelectorArmadoProps extends Armado {
  readonly eleccion: EleccionArmado
  readonly onCambio: (eleccion: EleccionArmado) => void
}

/** Chooses what a tray or combo is made of, never more than it holds. */
export function SelectorArmado({ reglas, opciones, eleccion, onCambio }: SelectorArmadoProps) {
  return (
    <div className="grid gap-5">
      {reglas.map((regla) => {
        const elegidos = elegidosDe(regla, opciones, eleccion)
        // A full group turns its plus buttons off, except where a single unit is asked for: there
        // the plus of an option not chosen stays on, because `cambiarEleccion` swaps it in. With
        // `cantidad` 1 and C chosen, the plus of C is off and that of D is on.
        const llena = elegidos === regla.cantidad
        // Empty when no option of the category is left; the section then stays, with a note in
        // place of its rows.
        const suyas = opcionesDe(regla, opciones)
        return (
          <section key={regla.category_id} aria-label={regla.nombre} className="grid gap-2">
            <div className="flex items-center justify-between gap-3">
              <h3 className="font-semibold">{regla.nombre}</h3>
              <Insignia role="status" tono={llena ? 'exito' : 'neutro'} className="tabular-nums">
                {elegidos} de {regla.cantidad}
              </Insignia>
            </div>
            {suyas.length === 0 && <p className="text-sm text-muted-foreground">Se agotó por hoy.</p>}
            <ul className="grid gap-1.5">
              {suyas.map(({ clave, nombre }) => {
                // A `clave` that is missing from the choice counts as zero, and such a row shows
                // neither the minus button nor the number.
                const cuantos = eleccion[clave] ?? 0
                const cambiar = (cambio: 1 | -1) =>
                  onCambio(cambiarEleccion(regla, opciones, eleccion, clave, cambio))
                return (
                  <li
                    key={clave}
                    className={unirClases(
                      'flex items-center gap-2 rounded-xl border py-1 pr-1 pl-3',
                      cuantos > 0 && 'border-enfasis/40 bg-enfasis/6',
                    )}
                  >
                    <span className="min-w-0 flex-1 text-sm">{nombre}</span>
                    {cuantos > 0 && (
                      <>
                        <BotonIcono icono={Minus} etiqueta={`Quitar ${nombre}`} onClick={() => cambiar(-1)} />
                        <output className="min-w-6 text-center font-semibold tabular-nums">{cuantos}</output>
                      </>
                    )}
                    <BotonIcono
                      icono={Plus}
                      etiqueta={`Agregar ${nombre}`}
                      disabled={llena && (regla.cantidad > 1 || cuantos > 0)}
                      onClick={() => cambiar(1)}
                    />
                  </li>
                )
              })}
            </ul>
          </section>
        )
      })}
    </div>
  )
}
