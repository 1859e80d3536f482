import type { Cliente } from '@/ordering/clientes/Cliente.ts'

const CORREO = /^[^@\s]+@[^@\s]+\.[^@\s]+$/

export interface Destinatario {
  readonly id: string
  readonly correo: string
}

/** Those of the list who can be written to, but for addresses under which anybody in the book has refused promotions. */
export function destinatariosCorreo(
  clientes: readonly Cliente[],
  libro: readonly Cliente[],
): readonly Destinatario[] {
  const negados = new Set(
    libro.filter(({ acepta_promos }) => acepta_promos === false).map(({ email }) => mismoCorreo(email)),
  )
  return clientes
    .map(({ id, email }) => ({ id, correo: email?.trim() ?? '' }))
    .filter(({ correo }) => CORREO.test(correo) && !negados.has(mismoCorreo(correo)))
}

const mismoCorreo = (correo: string | null) => correo?.trim().toLowerCase()
