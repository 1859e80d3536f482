import { tokenDeSesion } from '@/core/backend/tokenDeSesion.ts'
import { type Peticion, pedirAlSitio } from '@/site/pedidos/pedirAlSitio.ts'

/** Asks as the customer who has signed in; without a session nothing is sent. */
export async function llamarApiCliente<Respuesta extends object>(
  accion: string,
  peticion: Peticion = {},
): Promise<Partial<Respuesta>> {
  const token = await tokenDeSesion()
  if (!token) throw new Error('Inicia sesión para continuar')
  return pedirAlSitio(accion, token, peticion)
}
