import { limiteSegunCopia } from '@/core/conexion/limiteDeEspera.ts'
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

interface Lectura<Datos> {
  readonly clave: string
  readonly enLinea: boolean
  consultar(limite: AbortSignal): PromiseLike<{ data: Datos | null }>
}

/** Reads from the backend and keeps the answer; where there is none, the last one serves. Null when never seen. */
export async function leerConRespaldo<Datos>({
  clave,
  enLinea,
  consultar,
}: Lectura<Datos>): Promise<{ datos: Datos | null; desdeCache: boolean }> {
  const copia = await leerCopia<Datos>(clave)
  if (enLinea) {
    const { data } = await consultar(limiteSegunCopia(copia !== undefined))
    if (data) {
      void guardarCopia(clave, data)
      return { datos: data, desdeCache: false }
    }
  }
  return { datos: copia ?? null, desdeCache: true }
}
