import type { Database } from '@/core/backend/esquema.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'
import type { RespuestasPlataforma } from '@/platform/console/RespuestasPlataforma.ts'

type Funciones = Database['public']['Functions']

/** Asks the backend for the console. What it refuses is thrown, with its own words as the message. */
export async function llamarPlataforma<Nombre extends keyof RespuestasPlataforma>(
  nombre: Nombre,
  argumentos?: Funciones[Nombre]['Args'],
): Promise<RespuestasPlataforma[Nombre]> {
  const { data, error, status } = await rpcSeguro(nombre, argumentos ?? ({} as Funciones[Nombre]['Args']), {
    esperaMs: PACIENCIA_LARGA_MS,
  })
  // Code and status stay with it: by them a dead line is told from a refusal.
  if (error) throw Object.assign(new Error(error.message), { code: error.code, status })
  return data as RespuestasPlataforma[Nombre]
}
