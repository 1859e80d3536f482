import { CLAVE_PUBLICABLE } from '@/core/backend/direccionBackend.ts'
import { tokenDeSesion } from '@/core/backend/tokenDeSesion.ts'
import { type Peticion, pedirAlSitio } from '@/site/pedidos/pedirAlSitio.ts'

interface PeticionPublica extends Peticion {
  /** Signs the request as whoever has signed in, if anybody has. */
  readonly conSesion?: boolean
  /** The signed-in customer's token, where the answer depends on who asks. */
  readonly tokenDeCliente?: string | null
}

/** Asks what the restaurant's site may ask without an account. A refusal is thrown, in the words that people read. */
export async function llamarApiPublica<Respuesta extends object>(
  accion: string,
  { conSesion = false, tokenDeCliente, ...peticion }: PeticionPublica = {},
): Promise<Partial<Respuesta>> {
  const token = conSesion ? await tokenDeSesion() : null
  return pedirAlSitio(accion, token ?? CLAVE_PUBLICABLE, {
    ...peticion,
    cabeceras: tokenDeCliente ? { 'x-cliente-token': tokenDeCliente } : {},
  })
}
