/*
 * Sets the selectable page into a frame with the width and outline of the chosen device.
 */
import type { ComponentProps } from 'react'
import { MarcoVista } from '@/builder/editor/MarcoVista.tsx'
import { ANCHOS_DISPOSITIVO, type Dispositivo } from '@/builder/editor/SelectorDispositivo.tsx'
import { VistaSeleccionable } from '@/builder/editor/VistaSeleccionable.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * The limits include the border on both sides: 820 + 2 × 10 = 840 and 390 + 2 × 12 = 414. Given
 * room, the page is thus shown at full size; change a border and its limit together.
 */
const MARCOS: Readonly<Record<Dispositivo, string>> = {
  escritorio: 'max-w-full',
  tableta: 'max-w-[840px] border-slate md:my-4 md:h-[calc(100%-2rem)] md:rounded-3xl md:border-10',
  celular: 'max-w-[414px] border-slate md:my-4 md:h-[calc(100%-2rem)] md:rounded-[2.5rem] md:border-12',
}

/** The site as somebody sees it on this device. */
export function VistaPreviaDispositivo({
  dispositivo,
  ...vista
}: { readonly dispositivo: Dispositivo } & ComponentProps<typeof VistaSeleccionable>) {
  // Also serves as the `key` below, so another device gets a fresh frame.
  const ancho = ANCHOS_DISPOSITIVO[dispositivo]
  return (
    <div
      className={unirClases(
        'mx-auto h-full w-full overflow-hidden transition-[max-width] duration-300',
        MARCOS[dispositivo],
      )}
    >
      <MarcoVista key={ancho} ancho={ancho} titulo="Vista previa de tu sitio">
        <VistaSeleccionable {...vista} />
      </MarcoVista>
    </div>
  )
}
