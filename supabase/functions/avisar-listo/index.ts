import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { type Aviso, llamarCartero } from '../_comun/push.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, servir } from '../_comun/servir.ts'

// Tells the phones of whoever ordered that the food is ready. The kitchen calls it when it may have finished an order: the
// database knows whether it has, and gives the notice out once.
servir(async (peticion) => {
  const { sucursal = null, pedido = null } = await leerCuerpo(peticion)
  const suyos = await respuestaDe<readonly unknown[]>(
    comoQuienLlama(peticion).rpc('pedidos_de_cocina', { p_branch: sucursal, p_pedidos: [pedido] }),
  )
  if (suyos.length === 0) return { avisados: 0 }
  const aviso = await respuestaDe<(Omit<Aviso, 'horas'> & { readonly tokens: readonly string[] }) | null>(
    comoServicio().rpc('aviso_de_listo', { p_order: pedido }),
  )
  if (!aviso) return { avisados: 0 }
  const { tokens, ...texto } = aviso
  const cartero = await llamarCartero()
  const entregas = await Promise.all(
    tokens.map((token) => cartero(token, { ...texto, horas: 1 }).catch(() => 'fallo')),
  )
  return { avisados: entregas.filter((entrega) => entrega === 'entregado').length }
})
