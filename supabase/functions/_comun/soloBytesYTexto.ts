const SABORES: readonly unknown[] = ['base64', 'plain']

/**
 * Whether a print for QZ Tray brings all that it prints along. In other forms QZ Tray fetches it by itself: a file of the
 * till's, or a page that reads one.
 */
export function soloBytesYTexto(datos: unknown): boolean {
  return (
    Array.isArray(datos) &&
    datos.every(
      (dato) =>
        dato?.type === 'raw' &&
        dato.format === 'command' &&
        SABORES.includes(dato.flavor) &&
        typeof dato.data === 'string',
    )
  )
}
