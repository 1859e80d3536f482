/**
 * The text of a menu file; null when it is none, as a spreadsheet that was not saved as CSV. Spreadsheet programs write
 * Windows-1252, in which "piña" is no UTF-8.
 */
export function textoDeCsv(bytes: ArrayBuffer): string | null {
  const texto = decodificar(bytes, 'utf-8') ?? decodificar(bytes, 'windows-1252')
  return texto?.includes('\0') ? null : texto
}

function decodificar(bytes: ArrayBuffer, alfabeto: string): string | null {
  try {
    return new TextDecoder(alfabeto, { fatal: true }).decode(bytes)
  } catch {
    return null
  }
}
