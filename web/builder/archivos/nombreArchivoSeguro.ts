const EXTENSION = /\.([a-z0-9]+)$/i

/** A file's name as it can be stored: "Menú Día.PDF" is "menu-dia.pdf". */
export function nombreArchivoSeguro(nombre: string): string {
  const base = (nombre || 'archivo')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(EXTENSION, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 50)
  return `${base || 'archivo'}.${EXTENSION.exec(nombre)?.[1]?.toLowerCase() ?? 'bin'}`
}
