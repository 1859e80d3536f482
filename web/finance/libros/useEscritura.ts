import { useRef, useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { useLibrosCambiados } from '@/finance/libros/useLibro.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar, type Pregunta } from '@/ui/confirmar.tsx'

type Falla = Pick<Error, 'message'>

/**
 * Writes in the books. While one write runs, or a question before it is on its way, a second press does nothing: money would
 * count twice. A refusal is told; afterwards the books are read again, also without an answer, since the write may have been done.
 */
export function useEscritura() {
  const librosCambiados = useLibrosCambiados()
  const corriendo = useRef(false)
  const [ocupado, setOcupado] = useState(false)

  /**
   * Whether it was done. `hecho` is what people then read, and `fallo` stands before what went wrong. A write that was asked about,
   * and not wanted, answers false.
   */
  async function escribir(
    escritura: () => PromiseLike<Falla | null | false>,
    hecho?: string,
    fallo = '',
  ): Promise<boolean> {
    if (corriendo.current) return false
    corriendo.current = true
    setOcupado(true)
    const error = await escritura()
    corriendo.current = false
    setOcupado(false)
    if (error === false) return false
    librosCambiados()
    if (error) avisar.error(`${fallo}${mensajeDeError(error)}`)
    else if (hecho) avisar.exito(hecho)
    return !error
  }

  /** Asks first. A question of its own also says what is done, where that is not "Borrar". */
  async function borrar(
    pregunta: string | Pregunta,
    escritura: () => PromiseLike<Falla | null>,
    hecho?: string,
    fallo?: string,
  ): Promise<void> {
    const entera = typeof pregunta === 'string' ? { titulo: pregunta, accion: 'Borrar' } : pregunta
    if (await confirmar({ destructiva: true, ...entera })) await escribir(escritura, hecho, fallo)
  }

  return { ocupado, escribir, borrar }
}
