import { ErrorRest } from '../errores.ts'
import type { Argumento, Catalogo, Funcion } from './catalogo.ts'

export interface Llamada {
  readonly funcion: Funcion
  /** The whole body is the function's only argument, which has no name. */
  readonly cuerpoEntero: boolean
}

/** Chooses among the overloads by the names of the arguments given; null when the body is not an object. */
export function elegirFuncion(catalogo: Catalogo, nombre: string, dados: readonly string[] | null): Llamada {
  const tocayas = catalogo.funciones.get(nombre) ?? []
  const [funcion, ...otras] = tocayas.filter(({ argumentos }) => dados && admite(argumentos, dados))
  if (funcion && otras.length > 0) throw variasFunciones([funcion, ...otras])
  if (funcion) return { funcion, cuerpoEntero: false }
  const deCuerpo = tocayas.find(({ argumentos: [unico, ...demas] }) => {
    return demas.length === 0 && unico?.nombre === '' && /^jsonb?$/.test(unico.tipo)
  })
  if (deCuerpo) return { funcion: deCuerpo, cuerpoEntero: true }
  throw sinFuncion(nombre, dados ?? [])
}

function admite(argumentos: readonly Argumento[], dados: readonly string[]): boolean {
  return (
    argumentos.every(({ nombre, opcional }) => opcional || (nombre !== '' && dados.includes(nombre))) &&
    dados.every((dado) => argumentos.some(({ nombre }) => nombre === dado))
  )
}

function sinFuncion(nombre: string, dados: readonly string[]): ErrorRest {
  const conLista = dados.length > 0 ? `(${dados.join(', ')})` : ' without parameters'
  const buscado =
    dados.length > 0
      ? `with parameter${dados.length > 1 ? 's' : ''} ${dados.join(', ')}`
      : 'without parameters'
  return new ErrorRest(
    404,
    'PGRST202',
    `Could not find the function public.${nombre}${conLista} in the schema cache`,
    {
      details: `Searched for the function public.${nombre} ${buscado} or with a single unnamed json/jsonb parameter, but no matches were found in the schema cache.`,
    },
  )
}

function variasFunciones(funciones: readonly Funcion[]): ErrorRest {
  const firmas = funciones.map(
    ({ nombre, argumentos }) =>
      `public.${nombre}(${argumentos.map((argumento) => `${argumento.nombre} => ${argumento.tipo}`).join(', ')})`,
  )
  return new ErrorRest(
    300,
    'PGRST203',
    `Could not choose the best candidate function between: ${firmas.join(', ')}`,
    {
      hint: 'Try renaming the parameters or the function itself in the database so function overloading can be resolved',
    },
  )
}
