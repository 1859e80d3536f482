import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { seccionesVisibles, tieneSecciones } from '@/site/documento/seccionesVisibles.ts'

export interface TextoDelSitio {
  readonly texto: string
  /** The staff's page on which it is written. */
  readonly ruta: string
}

/** What else visitors read, and where it is written. */
export interface OtrosTextos {
  readonly datos: unknown
  readonly ruta: string
}

/** The texts of a restaurant's site for which `dicen` holds. What no visitor reads is left out. */
export function textosQueDicen(
  { hero, about, seo, faq, sitio }: ContenidoEmpresa,
  dicen: (texto: string) => boolean,
  otros: readonly OtrosTextos[] = [],
): readonly TextoDelSitio[] {
  const conDiseno = tieneSecciones(sitio)
  const partes = [
    ...(conDiseno
      ? seccionesVisibles(sitio).map(({ seccion: { tipo, datos } }) => ({
          datos,
          ruta: `/pos/sitio-web?editor=1&seccion=${tipo}`,
        }))
      : []),
    { datos: [conDiseno ? null : hero, about, faq, seo], ruta: '/pos/sitio-web?tab=textos' },
    ...otros,
  ]
  const hallados = new Map<string, TextoDelSitio>()
  for (const { datos, ruta } of partes) {
    for (const texto of textosEn(datos)) {
      if (!hallados.has(texto) && dicen(texto)) hallados.set(texto, { texto, ruta })
    }
  }
  return [...hallados.values()]
}

/** All that is written there; addresses of pictures and pages are no texts. */
function textosEn(valor: unknown): readonly string[] {
  if (typeof valor === 'string') return /^(\/|https?:|archivo:)/.test(valor) ? [] : [valor.trim()]
  return valor && typeof valor === 'object' ? Object.values(valor).flatMap(textosEn) : []
}
