import { comoServicio } from './backend.ts'
import { confirmarPago, devolverPago, type PedidoPagado } from './confirmarPago.ts'
import { porTandas } from './porTandas.ts'
import { respuestaDe } from './respuestaDe.ts'
import { type CuentaDeTarjetas, cuentaDeTarjetas, pedirATarjetas, type SesionDePago } from './tarjetas.ts'

export const rutaDeSesion = (id: string): string => `checkout/sessions/${encodeURIComponent(id)}`

export const leerSesion = (cuenta: CuentaDeTarjetas, id: string): Promise<SesionDePago> =>
  pedirATarjetas<SesionDePago>(cuenta, rutaDeSesion(id))

/** Asks the service what became of a session: its order, if it was paid. Money that has to go back keeps nobody waiting. */
export async function revisarPago(
  empresa: string,
  cuenta: CuentaDeTarjetas,
  id: string,
): Promise<PedidoPagado | null> {
  const sesion = await leerSesion(cuenta, id)
  const pedido = await confirmarPago(empresa, sesion)
  if (pedido?.devolver) await devolverPago(empresa, cuenta, id).catch((causa) => console.error(causa))
  if (sesion.status === 'expired') await soltarSesion(empresa, id)
  return pedido
}

/** For a session in which nobody can pay any more. */
export const soltarSesion = (empresa: string, id: string): Promise<unknown> =>
  respuestaDe(comoServicio().rpc('soltar_pago_web', { p_company: empresa, p_sesion: id }))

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
        const cuenta = await cuentaDeTarjetas(suya)
        if (cuenta) await revisarPago(suya, cuenta, sesion)
      } catch (causa) {
        // Its next turn comes.
        console.error(causa)
      }
    },
  )
}
