import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { abrirMercadoPago } from '../_comun/mercadoPago.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

const DIA_MS = 86_400_000
const MAXIMO_DE_DIAS = 62

// Reads what the card service has charged lately: by the restaurant's terminals, and on its own card.
servir(async (peticion) => {
  const { dias } = await leerCuerpo(peticion)
  const empresa = await respuestaDe<string>(comoQuienLlama(peticion).rpc('mp_permitir'))
  const cuantos = Math.min(Math.max(Math.trunc(Number(dias)) || 1, 1), MAXIMO_DE_DIAS)
  const desde = new Date(Date.now() - cuantos * DIA_MS)
  const servicio = await abrirMercadoPago(empresa)
  const base = comoServicio()

  async function traer(
    leer: (desde: Date) => Promise<readonly object[]>,
    guardar: 'mp_guardar_cobros' | 'mp_guardar_cargos',
  ): Promise<number> {
    const leidos = await leer(desde)
    await respuestaDe(base.rpc(guardar, { p_company: empresa, p_leidos: leidos }))
    return leidos.length
  }
  const [cobros, cargos] = await Promise.allSettled([
    traer(servicio.cobros, 'mp_guardar_cobros'),
    traer(servicio.cargos, 'mp_guardar_cargos'),
  ])
  if (cobros.status === 'rejected') throw cobros.reason
  if (cargos.status === 'fulfilled') return { cobros: cobros.value, cargos: cargos.value }
  const { reason } = cargos
  if (!(reason instanceof Rechazo)) console.error(reason)
  const cargosError =
    reason instanceof Rechazo ? reason.message : 'No se pudieron leer los cargos de la tarjeta'
  return { cobros: cobros.value, cargos: 0, cargosError }
})
