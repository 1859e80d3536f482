import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { revisarPago, rutaDeSesion, soltarPerdida, soltarSesion } from '../_comun/revisarPagos.ts'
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
    await (causa.codigo === NO_EXISTE ? soltarPerdida : revisarPago)(empresa, id)
    return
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

interface PagoSoltado {
  /** Somebody has paid, in this tab or in another one. */
  readonly pagado: boolean
  readonly deInvitado: boolean
  /** The card service did not answer: one can still pay there. */
  readonly abierto: boolean
}

/** Ends the payment with this reference, and tells what became of it. */
export async function soltarPago(empresa: string, p: string): Promise<PagoSoltado | null> {
  const leer = async () => {
    const { data, error } = await comoServicio()
      .from('pagos_web')
      .select('sesion_pago, pagado_at, vence_at, customer_id')
      .eq('company_id', empresa)
      .eq('p', p)
      .maybeSingle()
    if (error) throw error
    return data
  }
  const antes = await leer()
  if (!antes) return null
  const abierto = !antes.pagado_at && antes.sesion_pago
  if (abierto) await terminarTodos(empresa, [antes.sesion_pago])
  const pago = abierto ? await leer() : antes
  return {
    pagado: Boolean(pago?.pagado_at),
    deInvitado: antes.customer_id === null,
    abierto: Boolean(abierto && !pago?.pagado_at && Date.parse(pago?.vence_at) > Date.now()),
  }
}
