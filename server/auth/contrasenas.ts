import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { Cupos } from '../cupos/cupos.ts'
import { ErrorDeAuth } from './errores.ts'

const derivar = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)

// Each try costs 16 MB and about a tenth of a second: dear for a thief of the table, bearable for a small machine.
const costo = { N: 16_384, r: 8, p: 5 }
// Files are read and pictures are made by the same few threads: passwords never take them all.
const cupos = new Cupos(2, { todos: 2 })
const largoMinimo = 6
const largoMaximo = 72

export function exigirContrasenaValida(contrasena: string | undefined): string {
  if (!contrasena) {
    throw new ErrorDeAuth(400, 'validation_failed', 'Signup requires a valid password')
  }
  if (contrasena.length < largoMinimo) {
    throw new ErrorDeAuth(422, 'weak_password', `Password should be at least ${largoMinimo} characters.`, {
      weak_password: { reasons: ['length'] },
    })
  }
  if (contrasena.length > largoMaximo) {
    throw new ErrorDeAuth(
      400,
      'validation_failed',
      `Password cannot be longer than ${largoMaximo} characters`,
    )
  }
  return contrasena
}

/** `scrypt$N$r$p$salt$hash`: the cost stands in the text, so that it can rise without locking anyone out. */
export async function cifrarContrasena(contrasena: string): Promise<string> {
  const sal = randomBytes(16)
  const huella = await cupos.conLugar({ grupo: 'todos', quien: 'altas' }, () =>
    derivar(contrasena, sal, 32, costo),
  )
  return ['scrypt', costo.N, costo.r, costo.p, sal.toString('base64url'), huella.toString('base64url')].join(
    '$',
  )
}

/**
 * Checks a password. It takes as long for an account that does not exist, or has no password, as for one that does.
 * A flood of them from `quien` keeps nobody else waiting.
 */
export async function coincideContrasena(
  contrasena: string,
  guardada: string | null | undefined,
  quien?: string,
): Promise<boolean> {
  const [, N, r, p, sal = '', huella = ''] = (guardada ?? (await senuelo)).split('$')
  const esperada = Buffer.from(huella, 'base64url')
  const costoGuardado = { N: Number(N), r: Number(r), p: Number(p) }
  const hallada = await cupos.conLugar({ grupo: 'todos', quien }, () =>
    derivar(contrasena, Buffer.from(sal, 'base64url'), esperada.length, costoGuardado),
  )
  return timingSafeEqual(hallada, esperada) && Boolean(guardada)
}

const senuelo = cifrarContrasena(randomBytes(16).toString('hex'))
