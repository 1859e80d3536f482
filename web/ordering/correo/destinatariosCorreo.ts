import type { ContactosDelLibro } from '@/ordering/clientes/leerClientes.ts'

const CORREO = /^[^@\s]+@[^@\s]+\.[^@\s]+$/

export interface Destinatario {
  readonly id: string
  readonly correo: string
}

/** Those of the list who can be written to, but for addresses under which anybody in the book has refused promotions. */
export function destinatariosCorreo({ clientes, negados }: ContactosDelLibro): readonly Destinatario[] {
  const ajenos = new Set(negados.map(({ email }) => mismoCorreo(email)))
  return clientes
    .map(({ id, email }) => ({ id, correo: email?.trim() ?? '' }))
    .filter(({ correo }) => CORREO.test(correo) && !ajenos.has(mismoCorreo(correo)))
}

const mismoCorreo = (correo: string | null) => correo?.trim().toLowerCase()
