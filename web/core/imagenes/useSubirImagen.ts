import { useEffect, useRef } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface OpcionesDeSubida {
  /** Stores the picture and gives what the record keeps of it. */
  readonly subir: (archivo: File) => Promise<string>
  readonly alSubir: (referencia: string) => void
  readonly exito?: string
  /** What is said of a failure that has no words for people. */
  readonly fallo?: string
}

/** For a field whose picture is stored as soon as it is chosen. */
export function useSubirImagen({
  subir,
  alSubir,
  exito,
  fallo = 'No se pudo subir la imagen',
}: OpcionesDeSubida) {
  // The form may be edited while the picture uploads: the `alSubir` of the first render would undo those edits.
  const ultimo = useRef(alSubir)
  useEffect(() => {
    ultimo.current = alSubir
  })

  const [subiendo, elegir] = useTarea(async (archivo: File) => {
    try {
      const referencia = await subir(archivo)
      ultimo.current(referencia)
      if (exito) avisar.exito(exito)
    } catch (causa) {
      avisar.error(mensajeDeError(causa, fallo))
    }
  })

  return { subiendo, elegir }
}
