import { MAX_SECCIONES } from '@/builder/documento/catalogoSecciones.ts'
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import type { ResultadoIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { type DocumentoSitio, esObjeto } from '@/site/documento/DocumentoSitio.ts'

/** Sections that only people make: a new site takes them over from the one before. */
const TIPOS_SECCION_EXTRA: readonly unknown[] = ['texto', 'banner']

/** A generated site as its owner edits it: as he left it, or else a fresh one beside what is published. */
export function revisionDesdeResultado(
  { revision, marca, tema, secciones, contenido }: Partial<ResultadoIA>,
  publicado?: DocumentoSitio | null,
): RevisionIA {
  if (revision) return structuredClone(revision)
  const { primario = '', secundario = '', acento = '' } = marca?.colores ?? {}
  const fresca: RevisionIA = {
    tema: {
      id: tema?.id || 'moderno',
      modo: tema?.modo || 'claro',
      colores: { primario, secundario, acento },
    },
    secciones: structuredClone(secciones ?? []).map((seccion) => ({
      ...seccion,
      tipo: seccion.tipo as SeccionSitio['tipo'],
      visible: seccion.visible !== false,
      datos: seccion.datos ?? {},
    })),
    contenido: structuredClone(contenido ?? {}),
    marca: { primary_color: primario, secondary_color: secundario, tagline: marca?.tagline ?? '' },
  }
  return publicado ? fusionarSitioPublicado(fresca, publicado) : fresca
}

/** Gives a fresh revision what somebody has designed by hand on the published site: looks, extra sections, fonts. */
export function fusionarSitioPublicado(revision: RevisionIA, publicado: DocumentoSitio): RevisionIA {
  const publicadas = (Array.isArray(publicado.secciones) ? publicado.secciones : []).filter(
    esObjeto,
  ) as readonly Partial<SeccionSitio>[]
  const { tipografia } = Object(publicado.tema)
  const conFuentes = tipografia?.titulos || tipografia?.texto
  return {
    ...revision,
    tema: conFuentes ? { ...revision.tema, tipografia: structuredClone(tipografia) } : revision.tema,
    secciones: conExtras(conEstilos(revision.secciones, publicadas), publicadas),
  }
}

type Publicadas = readonly Partial<SeccionSitio>[]

function conEstilos(secciones: readonly SeccionSitio[], publicadas: Publicadas): readonly SeccionSitio[] {
  const libres = publicadas.filter(({ estilo }) => esObjeto(estilo) && Object.keys(estilo).length > 0)
  return secciones.map((seccion) => {
    const lugar = libres.findIndex(({ tipo }) => tipo === seccion.tipo)
    if (lugar < 0) return seccion
    const [tomada] = libres.splice(lugar, 1)
    const estilo = structuredClone(tomada?.estilo)
    // The generator chooses the layout by the photos, and only this one shows the owner's video.
    const conVideo = seccion.tipo === 'hero' && estilo?.fondo_video && estilo.fondo === 'video'
    const acomodo = conVideo && (tomada?.datos?.estilo ?? 'imagen_completa')
    return { ...seccion, estilo, ...(acomodo && { datos: { ...seccion.datos, estilo: acomodo } }) }
  })
}

function conExtras(secciones: readonly SeccionSitio[], publicadas: Publicadas): readonly SeccionSitio[] {
  const lista = [...secciones]
  const usados = new Set(lista.map(({ id }) => id))
  /** The id that the copy of a published section got. */
  const copias = new Map<Publicadas[number], string>()
  publicadas.forEach((publicada, i) => {
    if (!TIPOS_SECCION_EXTRA.includes(publicada.tipo) || lista.length >= MAX_SECCIONES) return
    const propio = String(publicada.id)
    let id = propio
    for (let n = 2; usados.has(id); n++) id = `${propio}-${n}`
    usados.add(id)
    copias.set(publicada, id)
    lista.splice(lugarTras(publicadas[i - 1], lista, copias), 0, {
      ...structuredClone(publicada as SeccionSitio),
      id,
    })
  })
  return lista
}

/** Where a section goes that followed `anterior` on the published site. */
function lugarTras(
  anterior: Publicadas[number] | undefined,
  lista: readonly SeccionSitio[],
  copias: ReadonlyMap<Publicadas[number], string>,
): number {
  if (!anterior) return 0
  const lugar = TIPOS_SECCION_EXTRA.includes(anterior.tipo)
    ? lista.findIndex(({ id }) => id === copias.get(anterior))
    : lista.findIndex(({ tipo }) => tipo === anterior.tipo)
  if (lugar >= 0) return lugar + 1
  const cierre = lista.findIndex(({ tipo }) => tipo === 'cta_final')
  return cierre < 0 ? lista.length : cierre
}
