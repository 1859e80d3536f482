import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import {
  type DatosSeccion,
  type DocumentoSitio,
  type EstiloSeccion,
  esObjeto,
} from '@/site/documento/DocumentoSitio.ts'

/** A restaurant's design as it is edited. Nothing in it is ever changed in place: earlier states share its parts. */
export interface Sitio extends DocumentoSitio {
  readonly tema: TemaSitio
  readonly secciones: readonly SeccionSitio[]
}

export interface SeccionSitio {
  /** Unique within the document. */
  readonly id: string
  readonly tipo: TipoSeccion
  readonly visible?: boolean
  readonly datos: DatosSeccion
  readonly estilo?: EstiloSeccion
}

/** Whatever else was stored counts as no design. */
export function esSitio(valor: unknown): valor is DocumentoSitio {
  return esObjeto(valor) && Array.isArray(valor.secciones) && Boolean(valor.tema)
}

/**
 * A stored design made fit to be edited: what is no section is left out, and each has an id of its own. One without is
 * given the id under which the page draws it.
 */
export function leerSitio(documento: DocumentoSitio): Sitio {
  const tema = esObjeto(documento.tema) ? documento.tema : {}
  const lista: readonly unknown[] = Array.isArray(documento.secciones) ? documento.secciones : []
  const usados = new Set<string>()
  const secciones = lista.flatMap((seccion, lugar) => {
    if (!esObjeto(seccion) || typeof seccion.tipo !== 'string') return []
    let id = typeof seccion.id === 'string' && seccion.id ? seccion.id : `${seccion.tipo}-${lugar}`
    while (usados.has(id)) id += '-otra'
    usados.add(id)
    return { ...seccion, id, datos: esObjeto(seccion.datos) ? seccion.datos : {} } as SeccionSitio
  })
  return {
    ...documento,
    tema: { ...tema, colores: esObjeto(tema.colores) ? tema.colores : {} } as TemaSitio,
    secciones,
  }
}
