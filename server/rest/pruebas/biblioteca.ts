import { expect } from 'vitest'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../pruebas/servidor.ts'

/** A server over a small library of books that has every kind of relation, column and function. */
export const abrirBiblioteca = (): Promise<ServidorDePrueba> =>
  abrirServidorDePrueba(`${import.meta.dirname}/proyecto`)

/** The rows or value of an answer that must not be an error. */
export async function datos(consulta: PromiseLike<{ data: unknown; error: unknown }>): Promise<unknown> {
  const { data, error } = await consulta
  expect(error).toBeNull()
  return data
}
