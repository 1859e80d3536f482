/*
 * Answers with the order that the database finds for the company and token in the address, or with
 * a 404.
 */
import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo, servir } from '../_comun/servir.ts'

// Shows an order to whoever has its link.
servir(async (peticion) => {
  const { searchParams } = new URL(peticion.url)
  const pedido = await respuestaDe<object | null>(
    comoServicio().rpc('pedido_por_liga', {
      p_company: searchParams.get('company'),
      p_token: searchParams.get('t') ?? '',
    }),
  )
  // A wrong token and a wrong company get the same answer.
  if (!pedido) throw new Rechazo('No encontramos ese pedido', { estado: 404 })
  return pedido
})
