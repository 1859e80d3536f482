import { comoServicio } from './backend.ts'
import { confirmarPago, devolverPago, type PedidoPagado } from './confirmarPago.ts'
import { porTandas } from './porTandas.ts'
import { respuestaDe } from './respuestaDe.ts'
import { enSuCuenta, pedirATarjetas, RechazoDeTarjetas, type SesionDePago } from './tarjetas.ts'

export const rutaDeSesion = (id: string): string => `checkout/sessions/${encodeURIComponent(id)}`

export const leerSesion = (empresa: string, id: string): Promise<SesionDePago> =>
  enSuCuenta(empresa, (cuenta) => pedirATarjetas<SesionDePago>(cuenta, rutaDeSesion(id)))

/** Asks the service what became of a session: its order, if it was paid. Money that has to go back keeps nobody waiting. */
export async function revisarPago(empresa: string, id: string): Promise<PedidoPagado | null> {
  const sesion = await leerSesion(empresa, id)
  const pedido = await confirmarPago(empresa, sesion)
  if (pedido?.devolver) await devolverPago(empresa, id).catch((causa) => console.error(causa))
  if (sesion.status === 'expired') await soltarSesion(empresa, id)
  return pedido
}

/** For a session in which nobody can pay any more. */
export const soltarSesion = (empresa: string, id: string): Promise<unknown> =>
  respuestaDe(comoServicio().rpc('soltar_pago_web', { p_company: empresa, p_sesion: id }))

const avisarSinRespuesta = (empresa: string, id: string): Promise<unknown> =>
  respuestaDe(comoServicio().rpc('pago_sin_respuesta', { p_company: empresa, p_sesion: id }))

/** For a session that no account tells about any more. Somebody may have paid there, so the managers are told. */
export async function soltarPerdida(empresa: string, id: string): Promise<void> {
  await soltarSesion(empresa, id)
  await avisarSinRespuesta(empresa, id)
}

/**
 * Looks after payments of which nobody has heard, so that the kitchen gets an order although the notice got lost and the
 * customer has closed the page, and gives back what could not be given back before. Without a restaurant, those of all.
 */
export async function revisarPagos(empresa: string | null): Promise<void> {
  await porTandas(
    () =>
      respuestaDe<{ readonly empresa: string; readonly sesion: string }[]>(
        comoServicio().rpc('pagos_por_revisar', { p_company: empresa }),
      ),
    async ({ empresa: suya, sesion }) => {
      try {
        await revisarPago(suya, sesion)
      } catch (causa) {
        // Its next turn comes.
        console.error(causa)
        if (causa instanceof RechazoDeTarjetas && causa.deOtraCuenta) {
          await avisarSinRespuesta(suya, sesion).catch((otra) => console.error(otra))
        }
      }
    },
  )
}
