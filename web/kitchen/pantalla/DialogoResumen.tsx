/*
 * Shows a summary, already added up by the caller, as a dialog listing each dish with its
 * quantity.
 */
import { cuantos } from '@/core/texto/cuantos.ts'
import type { ResumenAllDay } from '@/kitchen/pantalla/resumenAllDay.ts'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface DialogoResumenProps {
  /**
   * The parent owns this state: the dialog asks to be closed through onCerrar and does not hide
   * itself.
   */
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly resumen: ResumenAllDay
}

/** How much of every dish is still to be made. */
export function DialogoResumen({ abierto, onCerrar, resumen }: DialogoResumenProps) {
  // The total in the subtitle is taken as given and not summed from platillos, so the two must
  // come from the same summary.
  const { piezas, platillos } = resumen
  // The dish name is the key of its line, so the summary must have merged equal names beforehand;
  // two lines with one name would clash.
  return (
    <Dialogo
      abierto={abierto}
      onCambio={onCerrar}
      titulo="Resumen All-Day"
      descripcion={cuantos(piezas, 'pieza')}
    >
      {platillos.length === 0 ? (
        <p className="py-10 text-center text-xl font-semibold">Nada pendiente por preparar 🎉</p>
      ) : (
        <ul className="divide-y">
          {platillos.map(({ nombre, cantidad }) => (
            <li
              key={nombre}
              className="flex items-baseline justify-between gap-4 py-2.5 text-xl font-semibold"
            >
              <span className="min-w-0 break-words">{nombre}</span>
              <span className="text-3xl font-extrabold tabular-nums">{cantidad}</span>
            </li>
          ))}
        </ul>
      )}
    </Dialogo>
  )
}
