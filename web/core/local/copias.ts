import { almacenLocal } from '@/core/local/almacenLocal.ts'

// Copies only help: a store that fails must never stop the work that they were made for.

export async function leerCopia<Copia>(clave: string): Promise<Copia | undefined> {
  try {
    return await almacenLocal().get<Copia>(clave)
  } catch {
    return undefined
  }
}

export async function guardarCopia(clave: string, copia: unknown): Promise<void> {
  try {
    await almacenLocal().set(clave, copia)
  } catch (causa) {
    console.warn('[offline] no se guardó', clave, causa)
  }
}
