import { useSubidaEnCurso } from '@/builder/subidas/useSubidaEnCurso.ts'
import { esperarVideo, subirVideoFondo } from '@/builder/videos/videosSitio.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'

export interface AvanceDeVideo {
  readonly fase: 'subiendo' | 'procesando'
  /** From 0 to 100. */
  readonly porciento: number
}

/**
 * Uploads a video and hands over its address once it can be shown, also when its field is no longer on screen. `lugar`
 * names the field.
 */
export function useSubirVideo(alTerminar: (url: string) => void, lugar?: string) {
  const [avance, setAvance] = useSubidaEnCurso<AvanceDeVideo>(lugar)

  async function subir(archivo: File, inicio: number): Promise<void> {
    setAvance({ fase: 'subiendo', porciento: 0 })
    try {
      const subido = await subirVideoFondo(archivo, inicio, (parte) =>
        setAvance({ fase: 'subiendo', porciento: Math.round(parte * 100) }),
      )
      const { url } =
        subido.estado === 'listo'
          ? subido
          : await esperarVideo(subido.id, ({ progreso }) =>
              setAvance({ fase: 'procesando', porciento: Math.round(progreso) }),
            )
      if (url) {
        alTerminar(url)
        avisar.exito('Video optimizado y listo.')
      }
    } catch (causa) {
      avisar.error(mensajeDeError(causa))
    }
    setAvance(null)
  }

  return { avance, subir: (archivo: File, inicio: number) => void subir(archivo, inicio) }
}
