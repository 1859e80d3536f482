import { TIPOS_SECCION } from '@/core/tema/tiposSeccion.ts'
import {
  type DocumentoSitio,
  type EstiloSeccion,
  esObjeto,
  type Seccion,
} from '@/site/documento/DocumentoSitio.ts'

export interface SeccionVisible {
  /** Unique within the page. */
  readonly id: string
  readonly seccion: Seccion
  readonly estilo: EstiloSeccion | undefined
}

/** The sections that can be drawn, in page order. Of two with the same id the first one counts. */
export function seccionesVisibles({ secciones }: DocumentoSitio): SeccionVisible[] {
  const vistas = new Map<string, SeccionVisible>()
  const lista: readonly unknown[] = Array.isArray(secciones) ? secciones : []
  for (const [lugar, seccion] of lista.entries()) {
    if (!esDibujable(seccion)) continue
    const id = typeof seccion.id === 'string' && seccion.id ? seccion.id : `${seccion.tipo}-${lugar}`
    const estilo = esObjeto(seccion.estilo) ? (seccion.estilo as EstiloSeccion) : undefined
    if (!vistas.has(id)) vistas.set(id, { id, seccion, estilo })
  }
  return [...vistas.values()]
}

/** Whether the restaurant has designed a page of its own. */
export function tieneSecciones(valor: unknown): valor is DocumentoSitio {
  return esObjeto(valor) && seccionesVisibles(valor).length > 0
}

function esDibujable(valor: unknown): valor is Seccion {
  return (
    esObjeto(valor) &&
    TIPOS_SECCION.some((tipo) => tipo === valor.tipo) &&
    valor.visible !== false &&
    esObjeto(valor.datos)
  )
}
