/**
 * Renders nothing, wherever it is placed, and takes no props.
 */
export function CambioTema() {
  return null
}
