import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { terminarRecurrente } from '@/finance/recurrentes/leerRecurrentes.ts'

interface PorTerminar {
  readonly id: string
  /** "la nómina de Ana", "Renta". */
  readonly nombre: string
  readonly activo: boolean
}

/**
 * Ends a line of the payroll or of the fixed costs. What it came to stays owed, unless it never was: a rent in the books of
 * another branch would have to be paid there for good.
 */
export function useTerminar(hecho: string) {
  const { borrar } = useEscritura()

  const quitar = ({ id, nombre }: PorTerminar) =>
    borrar(
      {
        titulo: `¿Quitar ${nombre}?`,
        texto: 'Solo si se anotó por error y nunca se debió: deja de contar también en los meses pasados.',
        accion: 'Quitar',
      },
      () => terminarRecurrente(id, true),
      'Quitado de la lista',
      'Error al quitar: ',
    )

  return (linea: PorTerminar): void => {
    if (!linea.activo) return void quitar(linea)
    void borrar(
      {
        titulo: `¿Terminar ${linea.nombre}?`,
        texto: 'Desde hoy ya no cuenta. Lo que se deba hasta hoy sigue en la lista hasta que lo pagues.',
        lista: [
          {
            texto: '¿Se anotó por error?',
            accion: { texto: 'Quitar de todos los meses', alPulsar: () => void quitar(linea) },
          },
        ],
        accion: 'Terminar',
      },
      () => terminarRecurrente(linea.id),
      hecho,
      'Error al terminar: ',
    )
  }
}
