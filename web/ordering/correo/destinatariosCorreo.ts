import type { Cliente } from '@/ordering/clientes/Cliente.ts'

const CORREO = /^[^@\s]+@[^@\s]+\.[^@\s]+$/

export interface Destinatario {
  readonly id: string
  readonly correo: string
}

/** Those of the list who can be written to and have not refused promotions. */
export function destinatariosCorreo(clientes: readonly Cliente[]): readonly Destinatario[] {
  return clientes
    .filter(({ acepta_promos }) => acepta_promos !== false)
    .map(({ id, email }) => ({ id, correo: email?.trim() ?? '' }))
    .filter(({ correo }) => CORREO.test(correo))
}
