/** Splits one line of a CSV file. A quote may open anywhere in a field; a doubled one inside quotes stands for itself. */
export function partirLineaCsv(linea: string, delimitador: string): string[] {
  const campos: string[] = []
  let campo = ''
  let entreComillas = false
  for (let i = 0; i < linea.length; i++) {
    const letra = linea.charAt(i)
    if (letra === '"') {
      if (entreComillas && linea.charAt(i + 1) === '"') {
        campo += '"'
        i++
      } else {
        entreComillas = !entreComillas
      }
    } else if (letra === delimitador && !entreComillas) {
      campos.push(campo.trim())
      campo = ''
    } else {
      campo += letra
    }
  }
  return [...campos, campo.trim()]
}
