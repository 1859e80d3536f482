/** Throws what the cashier is to read when the device could not store something: the browser's own words are English. */
export function noSeGuardo(cause: unknown): never {
  throw new Error('Este equipo no lo pudo guardar: quizá ya no tiene espacio.', { cause })
}
