import { leerBytes } from '../leerBytes.ts'
import { leerJson } from '../leerJson.ts'
import { demasiadoGrande, peticionInvalida } from './errores.ts'

export type Cuerpo = Readonly<Record<string, unknown>>

/**
 * Enough for names of files. Once read they take twenty times as much memory, and hundreds may wait for the database.
 */
const bytesDeCuerpo = 100_000

/** The JSON object of a request that carries no file. */
export async function leerCuerpo(peticion: Request): Promise<Cuerpo> {
  const bytes = await leerBytes(peticion, bytesDeCuerpo)
  if (bytes === null) throw demasiadoGrande()
  try {
    const cuerpo: unknown = leerJson(bytes.toString() || '{}')
    if (typeof cuerpo === 'object' && cuerpo !== null && !Array.isArray(cuerpo)) return cuerpo as Cuerpo
  } catch {
    // Answered below, together with JSON that is no object.
  }
  throw peticionInvalida('body must be a JSON object')
}

export function textoDe(cuerpo: Cuerpo, campo: string): string {
  const valor = cuerpo[campo]
  if (typeof valor !== 'string') throw peticionInvalida(`body must have required property '${campo}'`)
  return valor
}

export function textosDe(cuerpo: Cuerpo, campo: string): string[] {
  const valor = cuerpo[campo]
  if (!Array.isArray(valor) || !valor.every((uno) => typeof uno === 'string')) {
    throw peticionInvalida(`body/${campo} must be a list of texts`)
  }
  return valor
}

export function enteroEntre(valor: unknown, campo: string, minimo: number, maximo: number): number {
  const numero = typeof valor === 'string' && valor !== '' ? Number(valor) : valor
  if (typeof numero !== 'number' || !Number.isInteger(numero) || numero < minimo || numero > maximo) {
    throw peticionInvalida(`${campo} must be a whole number from ${minimo} to ${maximo}`)
  }
  return numero
}
