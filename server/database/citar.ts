/** A name as it stands in a statement. */
export const citar = (nombre: string): string => `"${nombre.replaceAll('"', '""')}"`
