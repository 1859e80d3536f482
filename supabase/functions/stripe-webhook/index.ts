import { comoServicio } from '../_comun/backend.ts'
import { confirmarPago, devolverPago } from '../_comun/confirmarPago.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo, servir } from '../_comun/servir.ts'
import {
  type CuentaDeTarjetas,
  cuentaDePlataforma,
  cuentaDeTarjetas,
  leerAviso,
  type SesionDePago,
} from '../_comun/tarjetas.ts'

interface Aviso {
  readonly type: string
  /** The restaurant's account, in notices to the platform. */
  readonly account?: string
  readonly data: { readonly object: SesionDePago }
}

// Hears from the card service what was paid. Whatever is not answered with a success comes again, for days.
servir(async (peticion) => {
  const cuerpo = await peticion.text()
  const { empresa, cuenta } = await destinoDe(new URL(peticion.url).searchParams.get('company'), cuerpo)
  const { type, data } = await leerAviso<Aviso>(
    cuerpo,
    peticion.headers.get('stripe-signature'),
    cuenta.firma,
  )
  const sesion = data.object
  // Restaurants sell other things with the same account.
  if (!type.startsWith('checkout.session.') || !(await esNuestra(empresa, sesion))) return { received: true }
  if (type === 'checkout.session.expired') {
    await respuestaDe(comoServicio().rpc('soltar_pago_web', { p_company: empresa, p_sesion: sesion.id }))
  } else if ((await confirmarPago(empresa, sesion))?.devolver) {
    await devolverPago(empresa, cuenta, sesion.id)
  }
  return { received: true }
})

/** The restaurant that a notice is for: named by the address, or by the account that the platform has linked. */
async function destinoDe(
  nombrada: string | null,
  cuerpo: string,
): Promise<{ readonly empresa: string; readonly cuenta: CuentaDeTarjetas }> {
  if (nombrada) {
    const cuenta = await cuentaDeTarjetas(nombrada)
    if (cuenta && !cuenta.ligada) return { empresa: nombrada, cuenta }
    throw new Rechazo('El restaurante no cobra con tarjeta')
  }
  // What is read here before its signature is checked only tells whose signature it has to be.
  const { account } = leerSinFirma(cuerpo)
  const cuenta = account ? cuentaDePlataforma(account) : null
  const { data, error } = await comoServicio()
    .from('company_integrations')
    .select('company_id')
    .eq('provider', 'stripe')
    .eq('config->>account_id', account ?? '')
    .limit(1)
  if (error) throw error
  if (!cuenta || !data[0]) throw new Rechazo('No se conoce esa cuenta')
  return { empresa: data[0].company_id, cuenta }
}

function leerSinFirma(cuerpo: string): Partial<Aviso> {
  try {
    return Object(JSON.parse(cuerpo))
  } catch {
    throw new Rechazo('No se entiende el aviso')
  }
}

async function esNuestra(empresa: string, { id }: SesionDePago): Promise<boolean> {
  const { data, error } = await comoServicio()
    .from('pagos_web')
    .select('p')
    .eq('company_id', empresa)
    .eq('sesion_pago', id)
    .maybeSingle()
  if (error) throw error
  return data !== null
}
