import type { Empresa, MarcaEmpresa } from '@/core/empresa/Empresa.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { hexAHsl } from '@/core/tema/color.ts'
import { colorTextoSobre } from '@/core/tema/contraste.ts'
import { cambiarBajoElTema } from '@/core/tema/temasDelDocumento.ts'

const TITULO_DE_LA_PLATAFORMA = 'Tavrix'

/** The title that nobody but this module chose. */
let tituloPropio = TITULO_DE_LA_PLATAFORMA

/** Gives the page the restaurant's colours, icon and name, or the platform's when there is none. */
export function aplicarMarcaEmpresa(empresa: Pick<Empresa, 'name' | 'branding'> | null | undefined): void {
  if (typeof document === 'undefined') return
  const marca = empresa?.branding ?? {}
  deGolpe(() => cambiarBajoElTema(() => ponerColores(marca)))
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

/** Faded over, the platform's colours would be seen to turn into the restaurant's at every visit. */
function deGolpe(cambiar: () => void): void {
  const freno = document.createElement('style')
  freno.textContent = '*, ::before, ::after { transition: none !important }'
  document.head.append(freno)
  cambiar()
  // Asked for a measure, the page takes on the new colours while the brake still holds.
  void document.documentElement.offsetHeight
  freno.remove()
}

function ponerColores({ primary_color: primario, secondary_color: secundario }: MarcaEmpresa): void {
  const { style } = document.documentElement
  const poner = (valor: string | null, ...propiedades: readonly string[]) => {
    for (const propiedad of propiedades) {
      if (valor) style.setProperty(propiedad, valor)
      else style.removeProperty(propiedad)
    }
  }
  const terna = hexAHsl(primario)
  poner(
    terna,
    '--primary',
    '--ring',
    '--sidebar-primary',
    '--sidebar-ring',
    '--brand',
    '--chart-1',
    '--zen-bermellon-fondo',
  )
  poner(textoSobre(primario), '--primary-foreground', '--sidebar-primary-foreground', '--brand-foreground')
  poner(terna && `0 10px 30px -8px hsl(${terna} / 0.35)`, '--shadow-brand')
  poner(hexAHsl(secundario), '--slate', '--chart-2')
  poner(textoSobre(secundario), '--slate-foreground')
}

function textoSobre(color: string | undefined): string | null {
  return color && hexAHsl(color) ? hexAHsl(colorTextoSobre(color)) : null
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
