/** The streets between which an address lies. Some people type the word "Entre" too, and everybody would read it twice. */
export function soloCalles(escritas: string): string {
  return escritas.replace(/^\s*entre\s+/i, '')
}
