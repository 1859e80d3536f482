import { direccionBackend } from '@/core/backend/direccionBackend.ts'
import { tokenDeSesion } from '@/core/backend/tokenDeSesion.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** An uploaded video as the media service tells of it. */
export interface RegistroVideo {
  readonly id: string
  readonly nombre: string
  readonly estado: 'en_fila' | 'procesando' | 'listo' | 'error'
  /** Of its processing, from 0 to 100. */
  readonly progreso: number
  /** What a design keeps of it, once it is ready. */
  readonly url?: string
  readonly poster?: string
  /** In seconds. */
  readonly duracion?: number
  readonly error?: string
  /** Bytes of each stored file. */
  readonly pesos?: Readonly<Record<string, number>>
  readonly bytes_original?: number
}

/** Asks the media service as the signed-in person. */
export async function llamarApiMedios(camino: string, opciones: RequestInit = {}): Promise<unknown> {
  const cabeceras = new Headers(opciones.headers)
  cabeceras.set('authorization', `Bearer ${await tokenDeSesion()}`)
  const respuesta = await fetch(`${direccionBackend()}/api/medios${camino}`, {
    signal: limiteDeEspera(false),
    ...opciones,
    headers: cabeceras,
  })
  const datos: { readonly error?: string } = await respuesta.json().catch(() => ({}))
  if (!respuesta.ok) throw new Error(datos.error || `Error ${respuesta.status}`)
  return datos
}

export async function listarVideos(): Promise<readonly RegistroVideo[]> {
  const lista = await llamarApiMedios('/videos')
  return Array.isArray(lista) ? lista : []
}

export async function borrarVideo(id: string): Promise<void> {
  await llamarApiMedios(`/videos/${id}`, { method: 'DELETE' })
}
