import { ErrorDeAuth } from './errores.ts'

const milisegundos: Readonly<Record<string, number>> = {
  ns: 1e-6,
  us: 1e-3,
  µs: 1e-3,
  ms: 1,
  s: 1000,
  m: 60_000,
  h: 3_600_000,
}

/** The longest duration taken, in milliseconds: a longer one would lead past the last date that there is. */
const maxima = 8e15

/** Milliseconds of a duration written as `2h45m` or `300ms`. */
export function leerDuracion(escrita: string): number {
  const partes = [...escrita.matchAll(/(\d+(?:\.\d+)?)(ns|us|µs|ms|s|m|h)/gy)]
  const duracion = partes.reduce(
    (suma, [, cantidad, unidad = '']) => suma + Number(cantidad) * (milisegundos[unidad] ?? 0),
    0,
  )
  const entera = partes.length > 0 && partes.map(([parte]) => parte).join('') === escrita
  if (entera && duracion <= maxima) return duracion
  throw new ErrorDeAuth(400, 'validation_failed', `invalid duration "${escrita}"`)
}
