import { leerJson } from '../leerJson.ts'

/** One message on the socket. The client matches answers by `ref` and drops what belongs to an earlier join. */
export interface Trama {
  readonly refUnion: string | null
  readonly ref: string | null
  readonly tema: string
  readonly evento: string
  readonly carga: unknown
}

/** The client library's two serialisations: an object, or (since 2.0.0) a list in the order of the fields here. */
export type Version = '1.0.0' | '2.0.0'

/** Null when the text is not a message of that version. */
export function leerTrama(version: Version, texto: string): Trama | null {
  let mensaje: unknown
  try {
    mensaje = leerJson(texto)
  } catch {
    return null
  }
  if (typeof mensaje !== 'object' || mensaje === null) return null
  const campos = mensaje as Record<string, unknown>
  const [refUnion, ref, tema, evento, carga] =
    version === '2.0.0'
      ? [campos[0], campos[1], campos[2], campos[3], campos[4]]
      : [campos.join_ref, campos.ref, campos.topic, campos.event, campos.payload]
  if (typeof tema !== 'string' || typeof evento !== 'string') return null
  return { refUnion: textoONulo(refUnion), ref: textoONulo(ref), tema, evento, carga }
}

/** Takes the payload as JSON text: a change is written once for everybody who hears it. */
export function escribirTrama(version: Version, sobre: Omit<Trama, 'carga'>, carga: string): string {
  const { refUnion, ref, tema, evento } = sobre
  if (version === '2.0.0') return `${JSON.stringify([refUnion, ref, tema, evento]).slice(0, -1)},${carga}]`
  const campos = JSON.stringify({ join_ref: refUnion, ref, topic: tema, event: evento })
  return `${campos.slice(0, -1)},"payload":${carga}}`
}

function textoONulo(valor: unknown): string | null {
  return typeof valor === 'string' ? valor : null
}
