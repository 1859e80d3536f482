import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { abrirMercadoPago } from '../_comun/mercadoPago.ts'
import { porTandas } from '../_comun/porTandas.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

const MAXIMO_DE_DIAS = 62

// Reads what the card service has charged lately: by the restaurant's terminals, and on its own card.
servir(async (peticion) => {
  const { accion, dias } = await leerCuerpo(peticion)
  if (accion === 'vigilar') return leerPendientes()
  const empresa = await respuestaDe<string>(comoQuienLlama(peticion).rpc('mp_permitir'))
  const p_dias = Math.min(Math.max(Math.trunc(Number(dias)) || 1, 1), MAXIMO_DE_DIAS)
  const desde = await respuestaDe<string>(comoServicio().rpc('mp_leer_desde', { p_company: empresa, p_dias }))
  return leer(empresa, new Date(desde))
})

/** The scheduler asks for it. Anybody may: only what is due is read, and nothing is told. */
async function leerPendientes() {
  await porTandas(
    () =>
      respuestaDe<{ readonly empresa: string; readonly desde: string }[]>(
        comoServicio().rpc('mp_lecturas_tomar'),
      ),
    // A key that is refused is told to whoever reads by hand; the others' turn comes all the same.
    ({ empresa, desde }) => leer(empresa, new Date(desde)).catch((causa) => console.error(causa)),
  )
  return { ok: true }
}

async function leer(empresa: string, desde: Date) {
  const servicio = await abrirMercadoPago(empresa)
  const base = comoServicio()
  const traerCobros = async () => {
    const leidos = await servicio.cobros(desde)
    const lectura = { p_company: empresa, p_leidos: leidos, p_desde: desde.toISOString() }
    await respuestaDe(base.rpc('mp_guardar_cobros', lectura))
    return leidos.length
  }
  const traerCargos = async () => {
    const leidos = await servicio.cargos(desde)
    await respuestaDe(base.rpc('mp_guardar_cargos', { p_company: empresa, p_leidos: leidos }))
    return leidos.length
  }
  const [cobros, cargos] = await Promise.allSettled([traerCobros(), traerCargos()])
  if (cobros.status === 'rejected') throw cobros.reason
  if (cargos.status === 'fulfilled') return { cobros: cobros.value, cargos: cargos.value }
  const { reason } = cargos
  if (!(reason instanceof Rechazo)) console.error(reason)
  const cargosError =
    reason instanceof Rechazo ? reason.message : 'No se pudieron leer los cargos de la tarjeta'
  return { cobros: cobros.value, cargos: 0, cargosError }
}
