interface Linea {
  readonly id: string
  readonly quantity: number
}

/** So many more or fewer of one line. A line of which nothing is left goes. */
export function cambiarCantidad<Una extends Linea>(
  lineas: readonly Una[],
  id: string,
  cambio: number,
): Una[] {
  return lineas
    .map((linea) => (linea.id === id ? { ...linea, quantity: linea.quantity + cambio } : linea))
    .filter(({ quantity }) => quantity > 0)
}
