/** Rows drawn beyond each edge, so that a quick finger never meets a gap. */
const FILAS_DE_MAS = 3

interface Ventana {
  /** How far the list has been scrolled, how much of it shows, and how tall a row is: pixels. */
  readonly desplazamiento: number
  readonly alto: number
  readonly altoFila: number
  readonly filas: number
}

/** The rows to draw; the last one is not among them. */
export function filasALaVista({ desplazamiento, alto, altoFila, filas }: Ventana): {
  readonly desde: number
  readonly hasta: number
} {
  const hasta = Math.min(filas, Math.ceil((desplazamiento + alto) / altoFila) + FILAS_DE_MAS)
  return { desde: Math.max(0, Math.min(Math.floor(desplazamiento / altoFila), hasta) - FILAS_DE_MAS), hasta }
}

interface Cuadricula {
  readonly total: number
  readonly columnas: number
  readonly filasPorPagina: number
}

/** Where a key leads from an element of a grid; null when it means nothing there. */
export function destinoDeTecla(
  tecla: string,
  indice: number,
  { total, columnas, filasPorPagina }: Cuadricula,
): number | null {
  const ultimo = total - 1
  /** As many rows up or down as there are, in the same column. */
  const saltar = (filas: number) => {
    const destino = indice + filas * columnas
    if (destino < 0) return indice % columnas
    return destino <= ultimo ? destino : Math.max(indice, ultimo)
  }
  switch (tecla) {
    case 'ArrowRight':
      return Math.min(indice + 1, ultimo)
    case 'ArrowLeft':
      return Math.max(indice - 1, 0)
    case 'ArrowDown':
      return saltar(1)
    case 'ArrowUp':
      return saltar(-1)
    case 'PageDown':
      return saltar(filasPorPagina)
    case 'PageUp':
      return saltar(-filasPorPagina)
    case 'Home':
      return 0
    case 'End':
      return ultimo
    default:
      return null
  }
}

export function pixelesPorRem(): number {
  return Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || 16
}
