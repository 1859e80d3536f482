import { MAX_SECCIONES, SECCIONES_UNICAS } from '@/builder/documento/catalogoSecciones.ts'
import { datosPorOmision } from '@/builder/documento/datosPorOmision.ts'
import type { SeccionSitio, Sitio } from '@/builder/documento/Sitio.ts'
import { TIPOS_SECCION, type TipoSeccion } from '@/core/tema/tiposSeccion.ts'

type Secciones = readonly SeccionSitio[]

/** The first free id for the type: "menu-preview-1". */
export function idSeccionNueva(tipo: TipoSeccion, secciones: Secciones): string {
  const prefijo = tipo.replaceAll('_', '-')
  for (let n = 1; ; n++) {
    const id = `${prefijo}-${n}`
    if (!secciones.some((seccion) => seccion.id === id)) return id
  }
}

export function nuevaSeccion(tipo: TipoSeccion, restaurante: string, secciones: Secciones): SeccionSitio {
  return {
    id: idSeccionNueva(tipo, secciones),
    tipo,
    visible: true,
    datos: datosPorOmision(tipo, restaurante),
  }
}

/** The same design with a section of this type in sight: its first one, or a new one before the page's closing words. */
export function conSeccionVisible(sitio: Sitio, tipo: TipoSeccion, restaurante: string): Sitio {
  const actual = sitio.secciones.find((seccion) => seccion.tipo === tipo)
  if (actual) {
    if (sitio.secciones.some((seccion) => seccion.tipo === tipo && seccion.visible !== false)) return sitio
    return actualizarSeccion(sitio, actual.id, (seccion) => ({ ...seccion, visible: true }))
  }
  if (!tiposDisponibles(sitio.secciones).includes(tipo)) return sitio
  const cierre = sitio.secciones.findLastIndex((seccion) => seccion.tipo === 'cta_final')
  const lugar = tipo === 'hero' ? 0 : cierre < 0 ? sitio.secciones.length : cierre
  const nueva = nuevaSeccion(tipo, restaurante, sitio.secciones)
  return { ...sitio, secciones: sitio.secciones.toSpliced(lugar, 0, nueva) }
}

/** At the end when no section has that id. */
export function insertarSeccionDespues(
  secciones: Secciones,
  seccion: SeccionSitio,
  id?: string | null,
): Secciones {
  const lugar = secciones.findIndex((otra) => otra.id === id)
  return secciones.toSpliced(lugar < 0 ? secciones.length : lugar + 1, 0, seccion)
}

/** `nuevoId` is null when there can be no copy. */
export function duplicarSeccion(
  secciones: Secciones,
  id: string,
): { readonly secciones: Secciones; readonly nuevoId: string | null } {
  const original = secciones.find((seccion) => seccion.id === id)
  if (!original || secciones.length >= MAX_SECCIONES || SECCIONES_UNICAS.includes(original.tipo))
    return { secciones, nuevoId: null }
  const nuevoId = idSeccionNueva(original.tipo, secciones)
  const copia = { ...structuredClone(original), id: nuevoId }
  return { secciones: insertarSeccionDespues(secciones, copia, id), nuevoId }
}

export function moverSeccion(secciones: Secciones, de: number, a: number): Secciones {
  const seccion = secciones[de]
  if (!seccion || !secciones[a] || de === a) return secciones
  return secciones.toSpliced(de, 1).toSpliced(a, 0, seccion)
}

/** The same document when no section has that id: something that took its time may find it deleted. */
export function actualizarSeccion(
  sitio: Sitio,
  id: string,
  cambio: (seccion: SeccionSitio) => SeccionSitio,
): Sitio {
  const lugar = sitio.secciones.findIndex((seccion) => seccion.id === id)
  const seccion = sitio.secciones[lugar]
  return seccion ? { ...sitio, secciones: sitio.secciones.with(lugar, cambio(seccion)) } : sitio
}

/** The types that can still be added. */
export function tiposDisponibles(secciones: Secciones): readonly TipoSeccion[] {
  if (secciones.length >= MAX_SECCIONES) return []
  return TIPOS_SECCION.filter(
    (tipo) => !(SECCIONES_UNICAS.includes(tipo) && secciones.some((seccion) => seccion.tipo === tipo)),
  )
}
