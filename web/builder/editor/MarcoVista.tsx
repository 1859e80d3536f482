import { useQueryClient } from '@tanstack/react-query'
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { claveDeCarta } from '@/site/menu/cartaDelSitio.ts'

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
/** A font service that does not answer keeps nobody from his page. */
const PACIENCIA_CON_HOJAS_MS = 1_500

/**
 * Shows a page as on a device of this width. It lives in a document of its own, so that its window decides how it is laid
 * out, and stays part of this page's components all the same.
 */
export function MarcoVista({ ancho, titulo, children }: MarcoVistaProps) {
  const caja = useRef<HTMLDivElement>(null)
  const [medidas, setMedidas] = useState({ ancho: 0, alto: 0 })
  const [documento, setDocumento] = useState<Document | null>(null)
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

  useEffect(() => {
    if (!documento) return
    let vigente = true
    const dejar = seguirHojas(documento)
    void copiarHojas(documento).then(() => vigente && setCuerpo(documento.body))
    return () => {
      vigente = false
      dejar()
    }
  }, [documento])

  // Whoever has just changed the menu comes here to see it; the copy from before would show the site without it.
  const cache = useQueryClient()
  useEffect(() => void cache.invalidateQueries({ queryKey: claveDeCarta(idEmpresaActual()) }), [cache])

  const escala = medidas.ancho ? Math.min(1, medidas.ancho / ancho) : 1
  return (
    <div ref={caja} className="relative size-full overflow-hidden">
      <iframe
        title={titulo}
        srcDoc={DOCUMENTO_VACIO}
        onLoad={({ currentTarget }) => setDocumento(currentTarget.contentDocument)}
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

/** Gives the frame the page's stylesheets; done once they apply, or a page without any would be seen, and measured. */
async function copiarHojas({ head }: Document): Promise<void> {
  const propia = document.createElement('style')
  propia.textContent = SIN_MARGENES
  const copias = [...document.head.querySelectorAll(HOJAS)].map((hoja) => hoja.cloneNode(true))
  const cargadas = copias
    .filter((copia) => copia instanceof HTMLLinkElement && copia.rel === 'stylesheet')
    .map(
      (copia) => new Promise((listo) => ['load', 'error'].map((fin) => copia.addEventListener(fin, listo))),
    )
  head.append(...copias, propia)
  await Promise.race([
    Promise.all(cargadas),
    new Promise((listo) => setTimeout(listo, PACIENCIA_CON_HOJAS_MS)),
  ])
}

/** Gives it those too that the page loads later: fonts, and styles of late parts. */
function seguirHojas({ head }: Document): () => void {
  const vigia = new MutationObserver((cambios) => {
    for (const nodo of cambios.flatMap(({ addedNodes }) => [...addedNodes]))
      if (nodo instanceof Element && nodo.matches(HOJAS)) head.append(nodo.cloneNode(true))
  })
  vigia.observe(document.head, { childList: true })
  return () => vigia.disconnect()
}
