import { comoServicio } from '../_comun/backend.ts'
import { anotarDevolucion, confirmarPago, devolverPago, type Reembolso } from '../_comun/confirmarPago.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { soltarSesion } from '../_comun/revisarPagos.ts'
import { Rechazo, servir } from '../_comun/servir.ts'
import {
  type CuentaDeTarjetas,
  cuentaDePlataforma,
  cuentasDeTarjetas,
  leerAviso,
  type SesionDePago,
} from '../_comun/tarjetas.ts'

interface Aviso {
  readonly type: string
  /** The restaurant's account, in notices to the platform. */
  readonly account?: string
  readonly data: { readonly object: SesionDePago | Reembolso }
}

const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/

// Hears from the card service what was paid, and what of a refund the bank has refused in the end. Whatever is not answered with a success comes again, for days.
servir(async (peticion) => {
  const cuerpo = await peticion.text()
  const { empresas, cuentas } = await destinoDe(new URL(peticion.url).searchParams.get('company'), cuerpo)
  const { type, data } = await leerAviso<Aviso>(
    cuerpo,
    peticion.headers.get('stripe-signature'),
    cuentas.map(({ firma }) => firma),
  )
  if (type === 'refund.failed') {
    const { devolucion = '' } = (data.object as Reembolso).metadata ?? {}
    if (UUID.test(devolucion)) {
      await Promise.all(empresas.map((empresa) => anotarDevolucion(empresa, devolucion, 'fallida')))
    }
    return { received: true }
  }
  const sesion = data.object as SesionDePago
  const empresa = type.startsWith('checkout.session.') ? await deQuienEs(sesion, empresas) : null
  // Restaurants sell other things with the same account.
  if (!empresa) return { received: true }
  if (type === 'checkout.session.expired') {
    await soltarSesion(empresa, sesion.id)
  } else if ((await confirmarPago(empresa, sesion))?.devolver) {
    await devolverPago(empresa, sesion.id)
  }
  return { received: true }
})

/** Whom a notice may concern: the restaurant in the address, or those whose account the platform has linked. */
async function destinoDe(
  nombrada: string | null,
  cuerpo: string,
): Promise<{ readonly empresas: readonly string[]; readonly cuentas: readonly CuentaDeTarjetas[] }> {
  if (nombrada) {
    const cuentas = (await cuentasDeTarjetas(nombrada)).filter(({ ligada }) => !ligada)
    if (cuentas.length > 0) return { empresas: [nombrada], cuentas }
    throw new Rechazo('El restaurante no cobra con tarjeta')
  }
  // What is read here before its signature is checked only tells whose signature it has to be.
  const { account } = leerSinFirma(cuerpo)
  if (account !== undefined && typeof account !== 'string') throw new Rechazo('No se entiende el aviso')
  const cuenta = account ? cuentaDePlataforma(account) : null
  const empresas = await respuestaDe<string[]>(
    comoServicio().rpc('empresas_de_cuenta', { p_cuenta: account ?? '' }),
  )
  if (!cuenta || empresas.length === 0) throw new Rechazo('No se conoce esa cuenta')
  return { empresas, cuentas: [cuenta] }
}

function leerSinFirma(cuerpo: string): Partial<Aviso> {
  try {
    return Object(JSON.parse(cuerpo))
  } catch {
    throw new Rechazo('No se entiende el aviso')
  }
}

/** The restaurant that has opened the session, of these: with its own keys nobody confirms another one's payments. */
async function deQuienEs({ id }: SesionDePago, empresas: readonly string[]): Promise<string | null> {
  const { data, error } = await comoServicio()
    .from('pagos_web')
    .select('company_id')
    .in('company_id', empresas)
    .eq('sesion_pago', id)
    .maybeSingle()
  if (error) throw error
  return data?.company_id ?? null
}
