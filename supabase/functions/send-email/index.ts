/*
 * Sends one promotional mail to one customer. The texts are checked before anything else, then
 * `carta_de_promocion`, asked through the caller's own client, yields the restaurant's data and
 * its `empresa`. The service client then asks `correo_por_mandar` whether this mail is still due,
 * and `correo_mandado` is told only once the sending has succeeded.
 */
import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { enviarCorreo, tieneCuentaPropia } from '../_comun/correo.ts'
import { anotarRespuesta, LlaveRechazada, leerIntegracion } from '../_comun/integraciones.ts'
import { ligaDeBaja } from '../_comun/ligaDeBaja.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'
import { escribirCarta, type Restaurante } from './carta.ts'

const ASUNTO_MAXIMO = 120
/** Letters of a message: each customer's copy is several times as long. */
const MENSAJE_MAXIMO = 20_000

// Sends one of the restaurant's customers a mail with promotions. `envio` names the mass mail that it belongs to: within
// it nobody gets a second one, however often it is asked for.
servir(async (peticion) => {
  const cuerpo = await leerCuerpo(peticion)
  // A missing field, or one that is not a string, reads as empty, so the checks below need no type
  // tests.
  const de = (nombre: string) => (typeof cuerpo[nombre] === 'string' ? cuerpo[nombre].trim() : '')
  const [para, asunto, titulo, mensaje] = [de('to'), de('subject'), de('heading'), de('message')]
  const cliente = de('bajaCustomerId')
  if (!asunto || !mensaje) throw new Rechazo('Escribe el asunto y el mensaje')
  if (asunto.length > ASUNTO_MAXIMO) throw new Rechazo('Ese asunto es demasiado largo')
  if (Math.max(titulo.length, mensaje.length) > MENSAJE_MAXIMO) {
    throw new Rechazo('Ese mensaje es demasiado largo')
  }

  const { empresa, ...restaurante } = await respuestaDe<Restaurante & { readonly empresa: string }>(
    comoQuienLlama(peticion).rpc('carta_de_promocion', {
      p_customer: cliente,
      p_correo: para,
      p_origen: peticion.headers.get('origin') ?? '',
    }),
  )
  // Without an `envio` each request counts as a mass mail of its own, so a repeated one is not
  // recognised.
  const envio = de('envio') || crypto.randomUUID()
  const servicio = comoServicio()
  const cuenta = await leerIntegracion(empresa, 'resend')
  const falta = await respuestaDe<boolean>(
    servicio.rpc('correo_por_mandar', {
      p_company: empresa,
      p_envio: envio,
      p_correo: para,
      p_cuenta_propia: tieneCuentaPropia(cuenta),
    }),
  )
  // Nothing left to send is a success: whoever repeats a request need not treat it as an error.
  if (!falta) return { ok: true }

  const baja = restaurante.sitio + (await ligaDeBaja(cliente))
  await enviarCorreo(
    {
      para,
      asunto,
      baja,
      clave: `${envio}-${cliente}`,
      ...escribirCarta(restaurante, { titulo: titulo || asunto, mensaje, baja }),
    },
    restaurante.nombre,
    cuenta,
  ).catch(async (causa) => {
    // Only a refused key is noted against the account. The error goes on in every case, which
    // keeps `correo_mandado` from being reached.
    if (cuenta && causa instanceof LlaveRechazada) await anotarRespuesta(empresa, 'resend', cuenta, true)
    throw causa
  })
  if (cuenta && tieneCuentaPropia(cuenta)) await anotarRespuesta(empresa, 'resend', cuenta, false)
  await respuestaDe(servicio.rpc('correo_mandado', { p_envio: envio, p_correo: para }))
  return { ok: true }
})
