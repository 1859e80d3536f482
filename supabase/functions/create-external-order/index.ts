import { comoQuienLlama } from '../_comun/backend.ts'
import { leerCuerpo, Rechazo, servir, sesionTerminada } from '../_comun/servir.ts'

// Takes the orders that the restaurant's agents write down on the phone.
servir(async (peticion) => {
  const { data, error, status } = await comoQuienLlama(peticion).rpc('levantar_pedido_de_llamada', {
    p_pedido: await leerCuerpo(peticion),
  })
  if (error?.code === 'P0001') throw new Rechazo(error.message, { codigo: error.details ?? undefined })
  if (status === 401) throw sesionTerminada
  if (error) throw error
  return data
})
