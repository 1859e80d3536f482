import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

// Shows a delivery to whoever has its link.
servir(async (peticion) => {
  const { company = null, token = '' } = await leerCuerpo(peticion)
  const entrega = await respuestaDe<object | null>(
    comoServicio().rpc('entrega_por_liga', { p_company: company, p_token: token }),
  )
  if (!entrega) throw new Rechazo('No encontramos esa entrega', { estado: 404, codigo: 'sin_entrega' })
  return entrega
})
