import { mismosDatos } from '@/core/colecciones/cambios.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { esObjeto } from '@/site/documento/DocumentoSitio.ts'

/** The parts of a restaurant's texts that are edited here; what else the document holds stays as it was read. */
const PARTES_DE_TEXTOS = {
  hero: 'Inicio',
  about: 'Nosotros',
  faq: 'Preguntas frecuentes',
  faq_auto: 'Preguntas frecuentes',
  privacy: 'Aviso de privacidad',
  seo: 'Buscadores y redes (SEO)',
} as const satisfies Partial<Record<keyof ContenidoEmpresa, string>>

type ConCampos = Pick<ContenidoEmpresa, 'hero' | 'about' | 'privacy' | 'seo'>
export type ParteConCampos = keyof ConCampos
export type CampoDe<Parte extends ParteConCampos> = keyof NonNullable<ConCampos[Parte]> & string

/**
 * Writes one field. Emptied again where nothing was stored, it leaves no trace: the texts are then as they were, with
 * nothing to save.
 */
export function ponerCampo<Parte extends ParteConCampos>(
  textos: ContenidoEmpresa,
  guardado: ContenidoEmpresa,
  parte: Parte,
  campo: CampoDe<Parte>,
  valor: unknown,
): ContenidoEmpresa {
  const campos: Record<string, unknown> = { ...textos[parte], [campo]: valor }
  const antes = guardado[parte] as Readonly<Record<string, unknown>> | undefined
  if (!valor && antes?.[campo] === undefined) delete campos[campo]
  const { [parte]: _, ...resto } = textos
  if (Object.keys(campos).length === 0 && !antes) return resto
  return { ...textos, [parte]: campos }
}

/** Swaps an entry with the one after it. */
export function intercambiar<Uno>(lista: readonly Uno[], lugar: number): Uno[] {
  const [uno, otro] = lista.slice(lugar, lugar + 2)
  return uno === undefined || otro === undefined ? [...lista] : lista.toSpliced(lugar, 2, otro, uno)
}

/** The parts in which somebody else has changed a text since `antes` was read that was changed here too. */
export function partesEnDisputa(
  ahora: ContenidoEmpresa,
  editado: ContenidoEmpresa,
  antes: ContenidoEmpresa,
): string[] {
  const partes = Object.entries(PARTES_DE_TEXTOS) as [keyof typeof PARTES_DE_TEXTOS, string][]
  const enDisputa = partes.filter(([parte]) => {
    const [suyo, propio, leido] = [ahora[parte], editado[parte], antes[parte]].map(porCampo)
    return Object.keys({ ...propio, ...leido }).some(
      (campo) =>
        !mismosDatos(propio?.[campo], leido?.[campo]) &&
        !mismosDatos(suyo?.[campo], leido?.[campo]) &&
        !mismosDatos(suyo?.[campo], propio?.[campo]),
    )
  })
  return [...new Set(enDisputa.map(([, nombre]) => nombre))]
}

/** A part's texts by their names; a list or a switch is one text. */
function porCampo(parte: unknown): Readonly<Record<string, unknown>> {
  return esObjeto(parte) ? parte : { todo: parte }
}
