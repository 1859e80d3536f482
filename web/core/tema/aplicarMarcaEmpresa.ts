import type { Empresa, MarcaEmpresa } from '@/core/empresa/Empresa.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { hayPrimeraVista } from '@/core/sitio/paginaServida.ts'
import { coloresDeMarca } from '@/core/tema/coloresDeMarca.ts'
import { cambiarBajoElTema } from '@/core/tema/temasDelDocumento.ts'

const TITULO_DE_LA_PLATAFORMA = 'Tavrix'

/** The title that this module gave the page last. Any other is a page's own and stays. */
let tituloPropio = TITULO_DE_LA_PLATAFORMA

/** Gives the page the restaurant's colours, icon and name, or the platform's when there is none. */
export function aplicarMarcaEmpresa(empresa: Pick<Empresa, 'name' | 'branding'> | null | undefined): void {
  if (typeof document === 'undefined') return
  const marca = empresa?.branding ?? {}
  const cambiar = () => cambiarBajoElTema(() => ponerColores(marca))
  // A page that came drawn is in them already, and a phone takes a third of a second to look at all of it.
  if (hayPrimeraVista()) cambiar()
  else deGolpe(cambiar)
  ponerIcono(urlArchivo(marca.favicon_url || marca.logo_url || '/favicon.svg'))
  if (marca.primary_color) {
    document.querySelector('meta[name="theme-color"]')?.setAttribute('content', marca.primary_color)
  }
  // A page that named itself keeps its name.
  if (!document.title || (document.title === tituloPropio && empresa?.name)) {
    tituloPropio = empresa?.name || TITULO_DE_LA_PLATAFORMA
    document.title = tituloPropio
  }
}

/** Changes the colours without a transition: otherwise the platform's would be seen to turn into the restaurant's. */
function deGolpe(cambiar: () => void): void {
  const freno = document.createElement('style')
  freno.textContent = '*, ::before, ::after { transition: none !important }'
  document.head.append(freno)
  cambiar()
  // Reading a measure makes the browser apply the new colours while transitions are still off.
  void document.documentElement.offsetHeight
  freno.remove()
}

function ponerColores(marca: MarcaEmpresa): void {
  const { style } = document.documentElement
  for (const [propiedad, valor] of coloresDeMarca(marca)) {
    if (valor) style.setProperty(propiedad, valor)
    else style.removeProperty(propiedad)
  }
}

function ponerIcono(direccion: string): void {
  const enlaces = document.querySelectorAll<HTMLLinkElement>(
    'link[rel~="icon"], link[rel="apple-touch-icon"]',
  )
  for (const enlace of enlaces) {
    enlace.href = direccion
    // The icon may be of any kind now; a browser skips one whose kind it was told wrong.
    enlace.removeAttribute('type')
  }
  if (enlaces.length > 0) return
  const enlace = document.createElement('link')
  enlace.rel = 'icon'
  enlace.href = direccion
  document.head.append(enlace)
}
