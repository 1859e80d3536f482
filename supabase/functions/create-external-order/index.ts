import { comoQuienLlama } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, servir } from '../_comun/servir.ts'

// Takes the orders that the restaurant's agents write down on the phone.
servir(async (peticion) =>
  respuestaDe(
    comoQuienLlama(peticion).rpc('levantar_pedido_de_llamada', { p_pedido: await leerCuerpo(peticion) }),
  ),
)
