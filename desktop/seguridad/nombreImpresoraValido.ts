const MAX_NOMBRE = 260
// biome-ignore lint/suspicious/noControlCharactersInRegex: no name may have control characters
const DE_CONTROL = /[\u0000-\u001f\u007f]/

/** Exactly the name of an installed printer. Another computer's shared printer passes once it is installed here. */
export function nombreImpresoraValido(nombre: unknown, instaladas: readonly string[]): boolean {
  return (
    typeof nombre === 'string' &&
    nombre !== '' &&
    nombre.length <= MAX_NOMBRE &&
    !DE_CONTROL.test(nombre) &&
    instaladas.includes(nombre)
  )
}
