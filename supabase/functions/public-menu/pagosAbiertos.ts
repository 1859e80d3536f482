import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { revisarPago, rutaDeSesion, soltarSesion } from '../_comun/revisarPagos.ts'
import { enSuCuenta, NO_EXISTE, pedirATarjetas, RechazoDeTarjetas } from '../_comun/tarjetas.ts'
import type { Encargo } from './Encargo.ts'

/** Ends a payment page, so that nobody pays there any more. One that was paid a moment ago becomes its order. */
async function terminar(empresa: string, id: string): Promise<void> {
  try {
    await enSuCuenta(empresa, (cuenta) =>
      pedirATarjetas(cuenta, `${rutaDeSesion(id)}/expire`, { datos: {}, clave: crypto.randomUUID() }),
    )
  } catch (causa) {
    if (!(causa instanceof RechazoDeTarjetas)) throw causa
    // Paid or ended already, or the service is too busy: then one can still pay there, and nothing is released.
    if (causa.codigo !== NO_EXISTE) {
      await revisarPago(empresa, id)
      return
    }
  }
  await soltarSesion(empresa, id)
}

async function terminarTodos(empresa: string, sesiones: readonly string[]): Promise<void> {
  await Promise.all(sesiones.map((id) => terminar(empresa, id).catch((causa) => console.error(causa))))
}

/** Ends what would still take money for an order that is now paid in another way, or that another one takes the place of. */
export async function soltarPagos(
  { empresa, cuerpo }: Encargo,
  usuario: string | null,
  conTarjeta: boolean,
): Promise<void> {
  const sesiones = await respuestaDe<string[]>(
    comoServicio().rpc('pagos_por_soltar', {
      p_company: empresa,
      p_usuario: usuario,
      p_solicitud: cuerpo,
      p_con_tarjeta: conTarjeta,
    }),
  )
  await terminarTodos(empresa, sesiones)
}

/** Ends the payment with this reference. */
export async function soltarPago(empresa: string, p: string): Promise<void> {
  const { data, error } = await comoServicio()
    .from('pagos_web')
    .select('sesion_pago')
    .eq('company_id', empresa)
    .eq('p', p)
    .is('pagado_at', null)
    .maybeSingle()
  if (error) throw error
  await terminarTodos(empresa, data?.sesion_pago ? [data.sesion_pago] : [])
}
