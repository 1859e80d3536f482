/*
 * Shows one photo in a modal dialog attached to the body, with its place in the list as the state
 * that keys and buttons move. The close button and a click beside the photo close the dialog
 * element, whose close event then calls `onCerrar`; `useCerrarConAtras` is given the same
 * callback. Unmounting closes the dialog and gives the page its scrolling back.
 */
import { ChevronLeft, ChevronRight, X } from 'lucide-react'
import { type MouseEvent, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { srcsetFoto } from '@/core/imagenes/fotoSitio.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import type { DatosSeccion } from '@/site/documento/DocumentoSitio.ts'
import { useImagenSitio } from '@/site/secciones/ContextoSitio.ts'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'

interface VisorFotosProps {
  readonly fotos: readonly DatosSeccion[]
  /**
   * Index of the photo to start with; read at mount, so a later change does not move the viewer.
   */
  readonly primera: number
  readonly onCerrar: () => void
}

const TECLAS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowLeft: -1 }

/** The photos of a gallery, one at a time and whole. */
export function VisorFotos({ fotos, primera, onCerrar }: VisorFotosProps) {
  const cuadro = useRef<HTMLDialogElement>(null)
  const [lugar, setLugar] = useState(primera)
  const foto = fotos[lugar]
  const url = useImagenSitio(foto?.url)
  const alt = textoDe(foto?.alt)
  // The length is added because `%` keeps the sign in JavaScript: with three photos, -1 % 3 would
  // be -1, while (0 - 1 + 3) % 3 is 2. Computed from the previous place, so quick presses add up.
  const mover = (paso: number) => setLugar((antes) => (antes + paso + fotos.length) % fotos.length)
  useCerrarConAtras(onCerrar)
  useLayoutEffect(() => {
    const abierto = cuadro.current
    const { style } = document.body
    // Remembered before it is overwritten, so that closing restores the page's own value and not
    // just an empty one.
    const { overflow } = style
    abierto?.showModal()
    style.overflow = 'hidden'
    return () => {
      style.overflow = overflow
      // Taken away while open, it would leave the keyboard nowhere.
      abierto?.close()
    }
  }, [])
  // Stands after the hooks, which have to run in the same order at every render.
  if (!url) return null
  return createPortal(
    <dialog
      ref={cuadro}
      aria-label="Galería de fotos"
      onClose={onCerrar}
      onKeyDown={({ key }) => {
        // Other keys have no step here and keep their usual effect.
        const paso = TECLAS[key]
        if (paso && fotos.length > 1) mover(paso)
      }}
      onClick={(evento: MouseEvent) => {
        // The figure's empty margins count as outside. `closest` is needed because a click on a
        // button may land on the icon within it.
        if (!(evento.target as Element).closest('img, figcaption, button')) cuadro.current?.close()
      }}
      className="size-full max-h-none max-w-none bg-transparent text-white backdrop:bg-black/90 open:grid"
    >
      <figure className="grid place-content-center justify-items-center gap-4 px-4 py-16">
        <img
          key={url}
          src={url}
          srcSet={srcsetFoto(url)}
          sizes="100vw"
          alt={alt ?? ''}
          className="max-h-[82dvh] max-w-full animate-aparecer rounded-sm object-contain"
        />
        {alt && <figcaption className="text-center text-pretty">{alt}</figcaption>}
      </figure>
      <button
        type="button"
        aria-label="Cerrar"
        onClick={() => cuadro.current?.close()}
        className={`${BOTON} top-3 right-3`}
      >
        <X aria-hidden />
      </button>
      {fotos.length > 1 && (
        <>
          <button
            type="button"
            aria-label="Foto anterior"
            onClick={() => mover(-1)}
            className={`${BOTON} ${LADO} left-3`}
          >
            <ChevronLeft aria-hidden />
          </button>
          <button
            type="button"
            aria-label="Foto siguiente"
            onClick={() => mover(1)}
            className={`${BOTON} ${LADO} right-3`}
          >
            <ChevronRight aria-hidden />
          </button>
        </>
      )}
    </dialog>,
    document.body,
  )
}

/**
 * Declared below the component, which is fine because it is read at render, after the module has
 * been evaluated.
 */
const BOTON = 'fixed grid size-12 place-items-center rounded-full bg-black/50 hover:bg-black/75'
/** On a phone where the thumb is, and off the photo. */
const LADO = 'bottom-4 sm:top-1/2 sm:bottom-auto sm:-translate-y-1/2'
