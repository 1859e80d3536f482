import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'

interface MarcoVistaProps {
  /** Width in pixels of the device that is imitated. For another one the frame needs another `key`. */
  readonly ancho: number
  readonly titulo: string
  readonly children: ReactNode
}

const DOCUMENTO_VACIO =
  '<!doctype html><html lang="es-MX"><head><meta charset="utf-8"></head><body></body></html>'
const HOJAS = 'style, link[rel="stylesheet"], link[rel="preconnect"]'
const SIN_MARGENES = 'html, body { margin: 0; min-height: 100%; } body { overflow-x: hidden; }'
const ALTO_SIN_MEDIR = 800

/**
 * Shows a page as on a device of this width. It lives in a document of its own, so that its window decides how it is laid
 * out, and stays part of this page's components all the same.
 */
export function MarcoVista({ ancho, titulo, children }: MarcoVistaProps) {
  const caja = useRef<HTMLDivElement>(null)
  const [medidas, setMedidas] = useState({ ancho: 0, alto: 0 })
  const [cuerpo, setCuerpo] = useState<HTMLElement | null>(null)

  useLayoutEffect(() => {
    const contenedor = caja.current
    if (!contenedor) return
    const vigia = new ResizeObserver(() =>
      setMedidas({ ancho: contenedor.clientWidth, alto: contenedor.clientHeight }),
    )
    vigia.observe(contenedor)
    return () => vigia.disconnect()
  }, [])

  useEffect(() => cuerpo?.ownerDocument && seguirHojas(cuerpo.ownerDocument), [cuerpo])

  const escala = medidas.ancho ? Math.min(1, medidas.ancho / ancho) : 1
  return (
    <div ref={caja} className="relative size-full overflow-hidden">
      <iframe
        title={titulo}
        srcDoc={DOCUMENTO_VACIO}
        onLoad={({ currentTarget }) => setCuerpo(currentTarget.contentDocument?.body ?? null)}
        className="absolute top-0 left-0 origin-top-left border-0 bg-white"
        style={{
          width: ancho,
          height: medidas.alto ? medidas.alto / escala : ALTO_SIN_MEDIR,
          transform: `scale(${escala})`,
        }}
      />
      {cuerpo && createPortal(children, cuerpo)}
    </div>
  )
}

/** Gives the frame the page's stylesheets, and those that the page loads later: fonts, and styles of late parts. */
function seguirHojas({ head }: Document): () => void {
  const copiar = (nodo: Node) => {
    if (nodo instanceof Element && nodo.matches(HOJAS)) head.append(nodo.cloneNode(true))
  }
  for (const hoja of document.head.querySelectorAll(HOJAS)) copiar(hoja)
  const propia = document.createElement('style')
  propia.textContent = SIN_MARGENES
  head.append(propia)
  const vigia = new MutationObserver((cambios) => {
    for (const { addedNodes } of cambios) for (const nodo of addedNodes) copiar(nodo)
  })
  vigia.observe(document.head, { childList: true })
  return () => vigia.disconnect()
}
