import type { Empresa } from '@/core/empresa/Empresa.ts'
import type { Metadatos } from '@/core/pantalla/fijarMetadatos.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { metadatos, type OpcionesSeo } from '@/site/seo/metadatos.ts'

/** Keeps search engines away from what is not there. */
export const ROBOTS_NO = ['name', 'robots', 'noindex, follow'] as const

/** Names the page in its first answer: whoever shows a shared link runs no script. */
export function ponerCabeza(
  html: string,
  { falta, ...pagina }: OpcionesSeo & { readonly falta: boolean },
  empresa: Empresa | null,
  { seo }: ContenidoEmpresa,
  origen: string,
): string {
  const datos = metadatos(pagina, {
    nombre: empresa?.name,
    descripcion: textoDe(seo?.description),
    imagen: textoDe(seo?.og_image_url) ?? empresa?.branding.logo_url,
    origen,
  })
  return ponerMetadatos(html, falta ? { ...datos, etiquetas: [...datos.etiquetas, ROBOTS_NO] } : datos)
}

/** Writes them in the place of those that the start page has. */
export function ponerMetadatos(html: string, { titulo, etiquetas, canonica }: Metadatos): string {
  const nuevas = [
    `<title>${comoTexto(titulo)}</title>`,
    ...etiquetas.map(
      ([atributo, clave, contenido]) => `<meta ${atributo}="${clave}" content="${comoTexto(contenido)}" />`,
    ),
    ...(canonica ? [`<link rel="canonical" href="${comoTexto(canonica)}" />`] : []),
  ]
  const claves = etiquetas.map(([, clave]) => clave).join('|')
  return html
    .replace(new RegExp(`<title>[^<]*</title>|<meta (?:name|property)="(?:${claves})"[^>]*>`, 'g'), '')
    .replace('</head>', () => `${nuevas.join('')}</head>`)
}

function comoTexto(valor: string): string {
  return valor.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;')
}
