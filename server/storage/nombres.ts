import { ErrorDeArchivo } from './errores.ts'

// What the hosted service accepts: a project that moves there can take its files along.
const permitido = /^[\w/!\-.*'() &$@=;:+,?]{1,1024}$/

/** Refuses a name that a new file may not carry. */
export function comprobarNombre(nombre: string): void {
  const partes = nombre.split('/')
  if (!permitido.test(nombre) || partes.some((parte) => parte === '' || parte === '.' || parte === '..')) {
    throw new ErrorDeArchivo(400, 'InvalidKey', `Invalid key: ${nombre}`)
  }
}
