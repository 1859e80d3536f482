/** What follows a file name's last point, or the whole name. Storage takes neither accents nor "ñ". */
export function extensionDe(nombre: string): string {
  const extension = nombre.slice(nombre.lastIndexOf('.') + 1)
  return extension.normalize('NFD').replace(/[^a-z0-9]/gi, '') || 'foto'
}
