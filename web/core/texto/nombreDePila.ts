const TRATAMIENTO =
  /^(don|doña|d|dña|señor|señora|señorita|sr|sra|srta|ing|lic|dr|dra|arq|cp|prof|profa|mtro|mtra|mesa)\.?$/i

/**
 * What somebody is called by: the first name, with the "Don" or "Ing." before it. Such a title alone would name half of
 * the evening's customers. What a table's guests left unpaid is called "Mesa 5".
 */
export function nombreDePila(nombre: string | null | undefined): string {
  const palabras = nombre?.trim().split(/\s+/) ?? []
  const primero = palabras.findIndex((palabra) => !TRATAMIENTO.test(palabra))
  return palabras.slice(0, primero < 0 ? palabras.length : primero + 1).join(' ')
}
