import { fork } from 'node:child_process'
import { join } from 'node:path'

export interface Conversion {
  readonly origen: string
  readonly formato: FormatoDeVideo
  /** In seconds. */
  readonly inicio: number
  /** Gets `1080.mp4`, `720.mp4` and `poster.jpg`. */
  readonly carpeta: string
}

export type FormatoDeVideo = 'mov' | 'matroska'

/** Words for whoever has uploaded the video. */
export class VideoRechazado extends Error {}

const LIMITE_MS = 10 * 60_000

/** Converts a video in a process of its own, and gives the length of what became of it. */
export function convertirVideo(
  conversion: Conversion,
  alAvanzar: (progreso: number) => void,
  senal: AbortSignal,
  limiteMs = LIMITE_MS,
): Promise<number> {
  return new Promise((listo, fallo) => {
    const proceso = fork(join(import.meta.dirname, 'convertir.ts'), [JSON.stringify(conversion)], {
      // Whoever takes this process over finds no keys in it.
      env: {},
      execArgv: [],
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      timeout: limiteMs,
      killSignal: 'SIGKILL',
      signal: senal,
    })
    let duracion: number | undefined
    proceso.on('message', (aviso: { readonly progreso?: number; readonly duracion?: number }) => {
      duracion = aviso.duracion
      if (aviso.progreso !== undefined) alAvanzar(aviso.progreso)
    })
    proceso.on('error', fallo)
    proceso.on('exit', (_, muerte) => {
      if (duracion !== undefined) listo(duracion)
      else if (muerte === 'SIGKILL') {
        fallo(
          new VideoRechazado(
            'Este video es demasiado pesado para procesarlo. Prueba con uno de menor calidad.',
          ),
        )
      } else fallo(new VideoRechazado('No pudimos leer este video. Guárdalo como MP4 y vuelve a subirlo.'))
    })
  })
}
