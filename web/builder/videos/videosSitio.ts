import { direccionBackend } from '@/core/backend/direccionBackend.ts'
import { tokenDeSesion } from '@/core/backend/tokenDeSesion.ts'
import { leerJson } from '@/core/conexion/leerJson.ts'
import { limiteSinCopia } from '@/core/conexion/limiteDeEspera.ts'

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

export const enProceso = ({ estado }: RegistroVideo): boolean =>
  estado === 'en_fila' || estado === 'procesando'

const MAX_MB_VIDEO = 95
export const PESO_MAXIMO_VIDEO = MAX_MB_VIDEO * 1024 ** 2
/** How much of a video the site repeats. */
export const SEGUNDOS_VIDEO = 20
const CADA_MS = 2_000
/** A line that has moved nothing for so long is dead. */
const SIN_AVANCE_MS = 60_000

const direccionDe = (camino: string) => `${direccionBackend()}/api/medios${camino}`

async function autorizacion(): Promise<string> {
  const token = await tokenDeSesion()
  if (!token) throw new Error('Tu sesión expiró. Vuelve a entrar.')
  return `Bearer ${token}`
}

/** Asks the media service as the signed-in person. */
export async function llamarApiMedios(camino: string, opciones: RequestInit = {}): Promise<unknown> {
  const cabeceras = new Headers(opciones.headers)
  cabeceras.set('authorization', await autorizacion())
  const respuesta = await fetch(direccionDe(camino), {
    signal: limiteSinCopia(),
    ...opciones,
    headers: cabeceras,
  })
  const datos = await leerJson<{ readonly error: string }>(respuesta)
  if (!respuesta.ok) throw new Error(datos.error || `Error ${respuesta.status}`)
  return datos
}

export async function listarVideos(): Promise<readonly RegistroVideo[]> {
  const lista = await llamarApiMedios('/videos')
  return Array.isArray(lista) ? lista : []
}

export async function leerVideo(id: string): Promise<RegistroVideo> {
  return (await llamarApiMedios(`/videos/${id}`)) as RegistroVideo
}

export async function borrarVideo(id: string): Promise<void> {
  await llamarApiMedios(`/videos/${id}`, { method: 'DELETE' })
}

/**
 * Sends a video, of which the site will show 20 seconds from `inicio` on, and tells how much of it has gone, from 0 to 1.
 * The service goes on working on it afterwards: see `esperarVideo`.
 */
export async function subirVideoFondo(
  archivo: File,
  inicio: number,
  alAvanzar: (parte: number) => void,
): Promise<RegistroVideo> {
  if (archivo.size > PESO_MAXIMO_VIDEO) {
    throw new Error('El video pesa más de 95 MB. Recórtalo o compártelo en menor calidad.')
  }
  const portador = await autorizacion()
  const consulta = new URLSearchParams({
    inicio: String(Math.max(0, Math.round(inicio * 10) / 10)),
    nombre: archivo.name.slice(0, 80),
  })
  // Of a `fetch` nobody can tell how much has gone.
  const envio = new XMLHttpRequest()
  let vigia: ReturnType<typeof setTimeout> | undefined
  const vigilar = () => {
    clearTimeout(vigia)
    vigia = setTimeout(() => envio.abort(), SIN_AVANCE_MS)
  }
  try {
    return await new Promise((listo, fallo) => {
      const cortado = () => fallo(new Error('Se cortó la conexión al subir el video.'))
      envio.open('POST', direccionDe(`/videos?${consulta}`))
      envio.setRequestHeader('authorization', portador)
      envio.setRequestHeader('content-type', archivo.type.startsWith('video/') ? archivo.type : 'video/mp4')
      envio.upload.onprogress = ({ lengthComputable, loaded, total }) => {
        vigilar()
        if (lengthComputable) alAvanzar(loaded / total)
      }
      envio.onerror = cortado
      envio.onabort = cortado
      envio.onload = () => {
        const { status } = envio
        const datos = leerRespuesta(envio.responseText)
        const hecho = status >= 200 && status < 300
        if (hecho && datos.id) listo(datos as RegistroVideo)
        // Somebody else has answered in the service's place.
        else if (hecho) cortado()
        else if (datos.error) fallo(new Error(datos.error))
        else
          fallo(
            // What is too large for us has been refused above: something in between takes less.
            new Error(
              status === 413
                ? 'El servidor no recibe videos de este tamaño. Avisa a soporte.'
                : `No se pudo subir (error ${status}).`,
            ),
          )
      }
      vigilar()
      envio.send(archivo)
    })
  } finally {
    clearTimeout(vigia)
  }
}

function leerRespuesta(texto: string): Partial<RegistroVideo> {
  try {
    return JSON.parse(texto) ?? {}
  } catch {
    return {}
  }
}

/** Waits until a video can be shown, and tells of its state meanwhile. Once it is given up, it fails with "cancelado". */
export async function esperarVideo(
  id: string,
  alCambiar: (video: RegistroVideo) => void,
  cancelado = () => false,
): Promise<RegistroVideo> {
  while (!cancelado()) {
    const video = await leerVideo(id)
    alCambiar(video)
    if (video.estado === 'listo') return video
    if (video.estado === 'error') throw new Error(video.error || 'No se pudo procesar el video.')
    await new Promise((seguir) => setTimeout(seguir, CADA_MS))
  }
  throw new Error('cancelado')
}
