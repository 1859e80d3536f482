import { useRef } from 'react'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { useLibrosCambiados } from '@/finance/libros/useLibro.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface Sincronizado {
  readonly cobros: number
  readonly cargos: number
  /** The charges of the restaurant's own card could not be read, although those of the terminals were. */
  readonly cargosError?: string
}

/** Has the backend ask the card service for its latest charges: those of the terminals, or of the restaurant's own card. */
export function useSincronizar(que: 'cobros' | 'cargos') {
  const librosCambiados = useLibrosCambiados()
  const corriendo = useRef(false)

  const [ocupado, sincronizar] = useTarea(async (dias: number) => {
    if (corriendo.current) return
    corriendo.current = true
    const { datos, fallo } = await invocarFuncion<Sincronizado>('mp-sync', { dias })
    corriendo.current = false
    const error = fallo ? (fallo.mensaje ?? 'No se pudo actualizar') : que === 'cargos' && datos.cargosError
    if (error) return avisar.error(error)
    const revisados = datos?.[que] ?? 0
    avisar.exito(
      `Mercado Pago: ${revisados === 1 ? `1 ${que.slice(0, -1)} revisado` : `${revisados} ${que} revisados`}`,
    )
    librosCambiados()
  })

  return { ocupado, sincronizar }
}
