/** A name as it stands in a statement. */
export const citar = (nombre: string): string => `"${nombre.replaceAll('"', '""')}"`

/** A list as the text of an array. */
export const arregloEnTexto = (valores: readonly string[]): string =>
  `{${valores.map((valor) => `"${valor.replace(/["\\]/g, '\\$&')}"`).join(',')}}`
