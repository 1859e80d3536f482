import { esEstiloSitio, estiloSitio } from '@/core/tema/estilosSitio.ts'
import { esFuenteSitio } from '@/core/tema/fuentesSitio.ts'
import { hojaDeFuente } from '@/core/tema/hojasDeTema.ts'

const ORIGEN_DE_ARCHIVOS = import.meta.env.VITE_FUENTES_ARCHIVOS_URL || 'https://fonts.gstatic.com'

const pedidas = new Set<string>()

/** Adds a stylesheet of web fonts to the page, once. `marca` tells on the element whose fonts they are. */
export function cargarHojaDeFuentes(direccion: string, marca: string): void {
  if (typeof document === 'undefined' || pedidas.has(direccion)) return
  pedidas.add(direccion)
  // The server may have written the rules into the page: `data-hoja` tells whose place they take.
  if (document.querySelector(`[data-hoja="${CSS.escape(direccion)}"]`)) return
  if (!document.querySelector('[data-sitio-preconnect]')) {
    anadirEnlace({
      rel: 'preconnect',
      href: ORIGEN_DE_ARCHIVOS,
      crossorigin: 'anonymous',
      'data-sitio-preconnect': '',
    })
  }
  anadirEnlace({ rel: 'stylesheet', href: direccion, 'data-sitio-fuentes': marca })
}

export function cargarFuente(id: unknown): void {
  if (esFuenteSitio(id)) cargarHojaDeFuentes(hojaDeFuente(id), `fuente-${id}`)
}

export function cargarFuentesDeEstilo(id: unknown): void {
  if (!esEstiloSitio(id)) return
  const { googleFonts } = estiloSitio(id)
  if (googleFonts) cargarHojaDeFuentes(googleFonts, id)
}

function anadirEnlace(atributos: Readonly<Record<string, string>>): void {
  const enlace = document.createElement('link')
  for (const [nombre, valor] of Object.entries(atributos)) enlace.setAttribute(nombre, valor)
  document.head.append(enlace)
}
