import { useEffect, useRef } from 'react'
import type { Sitio } from '@/builder/documento/Sitio.ts'
import { useTeclasDeshacer } from '@/builder/editor/useTeclasDeshacer.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { VistaSitio } from '@/site/secciones/VistaSitio.tsx'

interface VistaSeleccionableProps {
  readonly sitio: Sitio
  readonly contenido: ContenidoEmpresa
  readonly seleccion: string | null
  readonly onElegir: (id: string) => void
  readonly deshacer: () => void
  readonly rehacer: () => void
}

/** A design in which a touch chooses a section. */
export function VistaSeleccionable({
  sitio,
  contenido,
  seleccion,
  onElegir,
  deshacer,
  rehacer,
}: VistaSeleccionableProps) {
  const vista = useRef<HTMLDivElement>(null)
  /** What was chosen here is in sight already: moving the page under the finger would be a surprise. */
  const elegidaAqui = useRef<string | null>(null)

  // After a touch here the focus is in this document, whose keys the page never hears.
  useTeclasDeshacer(() => vista.current?.ownerDocument, deshacer, rehacer)

  useEffect(() => {
    const desdeAqui = seleccion === elegidaAqui.current
    elegidaAqui.current = null
    if (seleccion && !desdeAqui && vista.current) return mostrarSeccion(vista.current, seleccion)
  }, [seleccion])

  return (
    <div
      ref={vista}
      onClickCapture={({ target }) => {
        // Not checked with `instanceof`: inside a frame elements are of another window's class.
        const seccion = (target as Element).closest('[data-sitio-seccion]')
        const id = seccion?.getAttribute('data-sitio-seccion')
        if (!id) return
        if (id !== seleccion) elegidaAqui.current = id
        onElegir(id)
      }}
    >
      <style>{estilosDeSeleccion(seleccion)}</style>
      <VistaSitio sitio={sitio} contenido={contenido} className="min-h-dvh" />
    </div>
  )
}

function estilosDeSeleccion(seleccion: string | null): string {
  const marco = 'content: ""; position: absolute; inset: 0; z-index: 40; pointer-events: none;'
  const elegida = `[data-sitio-seccion="${seleccion?.replace(/["\\]/g, '') ?? ''}"]`
  return `
    [data-sitio-seccion] { position: relative; cursor: pointer; }
    [data-sitio-seccion]:hover::after { ${marco} outline: 2px dashed #2563eb; outline-offset: -2px; }
    ${elegida}::after { ${marco} outline: 3px solid #2563eb !important; outline-offset: -3px !important; }
  `
}

/** Scrolls to a section, unless it begins where one is looking already; the result gives it up. */
function mostrarSeccion(vista: HTMLElement, id: string): (() => void) | undefined {
  const ventana = vista.ownerDocument.defaultView
  if (!ventana) return
  const mostrar = () => {
    const seccion = vista.querySelector(`[data-sitio-seccion="${CSS.escape(id)}"]`)
    const { top } = seccion?.getBoundingClientRect() ?? { top: 0 }
    // Not `scrollIntoView`, which would move the page around the frame too.
    if (top < 0 || top > ventana.innerHeight * 0.6) ventana.scrollBy({ top, behavior: 'smooth' })
  }
  const marco = ventana.frameElement
  if (!marco || marco.checkVisibility()) return void mostrar()
  // On a phone the page is hidden behind the list in which a section is chosen.
  const vigia = new ResizeObserver(() => {
    if (!marco.checkVisibility()) return
    vigia.disconnect()
    mostrar()
  })
  vigia.observe(marco)
  return () => vigia.disconnect()
}
