import { setTimeout as pausa } from 'node:timers/promises'
import { type Context, Hono } from 'hono'
import { sitioPublico } from '../ajustes.ts'
import { cifrarContrasena, coincideContrasena, exigirContrasenaValida } from './contrasenas.ts'
import {
  type Cuenta,
  cambiarCuenta,
  crearCuenta,
  cuentaPorCorreo,
  descartarAlta,
  exigirCorreo,
  exigirMetadatosBreves,
} from './cuentas.ts'
import { caducado, type TipoDeEnlace, usarEnlace, verEnlace } from './enlaces.ts'
import { Entrada } from './entrada.ts'
import { demasiadasPeticiones, ErrorDeAuth } from './errores.ts'
import { LimitePorDireccion } from './limitePorDireccion.ts'
import { type Cuerpo, direccionDe, leerCuerpo, objeto, texto } from './peticion.ts'
import { anfitrionDe, type Procedencia, procedenciaConocida, procedenciaDe } from './procedencia.ts'
import type { Servicios } from './servicios.ts'
import { usuarioFicticio } from './usuario.ts'

/** The ways into an account: signing up and in, refreshing, and the links of mails. */
export function rutasDeEntrada({ plataforma, direcciones, sesiones, correos }: Servicios): Hono {
  const { ajustes, base } = plataforma
  const entrada = new Entrada(base)
  // Room for a full dining room that joins the club over one Wi-Fi.
  const altas = new LimitePorDireccion(base, 'alta', 60, 15 * 60)
  const app = new Hono()

  app.post('/signup', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const correo = correoDe(cuerpo)
    const clave = exigirContrasenaValida(texto(cuerpo, 'password'))
    const metadatos = objeto(cuerpo, 'data') ?? {}
    exigirMetadatosBreves(metadatos)

    const direccion = direccionDe(c)
    if (direccion && (await altas.contar(direccion))) throw demasiadasPeticiones()
    // What the database cannot store, such as a zero byte, would be refused for new accounts alone, and tell who has one.
    await base.consultar('select $1::jsonb', [metadatos])
    if (ajustes.correo.confirmar) {
      const id = await sinDelatar(() => apuntar(c, correo, clave, metadatos))
      return c.json(usuarioFicticio(correo, metadatos, id))
    }
    const existente = await cuentaPorCorreo(base, correo)
    if (existente?.email_confirmed_at)
      return c.json({ ...usuarioFicticio(correo, metadatos), identities: [] })
    if (existente) {
      await apuntar(c, correo, clave, metadatos)
      return c.json(usuarioFicticio(correo, metadatos))
    }
    const cifrada = await cifrarContrasena(clave)
    const cuenta = await crearCuenta(base, { email: correo, cifrada, metadatos, confirmada: true })
    return c.json(await sesiones.abrir(cuenta, 'password', procedenciaConocida(c)))
  })

  /**
   * Mails the link that opens the account, which is made if there is none. Whether there was one, only the mail tells:
   * each case checks or hashes one password, and is refused alike. Gives the id of a new account.
   */
  async function apuntar(c: Context, correo: string, clave: string, metadatos: Cuerpo) {
    // Until the address is proven, anybody may ask for one more link to it: those lead nowhere but here.
    const metadatosDeAplicacion = { sitio: anfitrionDe(c.req.query('redirect_to')) }
    const existente = await cuentaPorCorreo(base, correo)
    if (!existente) {
      const cifrada = await cifrarContrasena(clave)
      await correos.exigirPausa(c, 'signup', correo)
      const cuenta = await crearCuenta(base, {
        email: correo,
        cifrada,
        metadatos,
        metadatosDeAplicacion,
        confirmada: false,
      })
      await correos.enviar(c, cuenta, 'signup')
      return cuenta.id
    }
    const esLaMisma = await coincideContrasena(clave, existente.encrypted_password, 'altas')
    // Discarded before the pause is checked: somebody else's sign-up may have caused that pause, and must not stay.
    if (!esLaMisma && !existente.email_confirmed_at) await descartarAlta(base, existente)
    await correos.exigirPausa(c, 'signup', correo)
    if (existente.email_confirmed_at) {
      await correos.recordarCuenta(c, existente)
      return undefined
    }
    if (esLaMisma) await cambiarCuenta(base, existente.id, { metadatosDeAplicacion })
    await correos.enviar(c, existente, 'signup')
    return undefined
  }

  app.post('/token', async (c) => {
    const cuerpo = await leerCuerpo(c)
    switch (c.req.query('grant_type')) {
      case 'password': {
        const cuenta = await entrada.comprobar(
          correoEscrito(cuerpo),
          texto(cuerpo, 'password') ?? '',
          procedenciaDe(c),
        )
        return c.json(await sesiones.abrir(cuenta, 'password', procedenciaConocida(c)))
      }
      case 'refresh_token':
        return c.json(await sesiones.renovar(texto(cuerpo, 'refresh_token') ?? '', procedenciaConocida(c)))
      default:
        throw new ErrorDeAuth(400, 'validation_failed', 'unsupported_grant_type')
    }
  })

  app.post('/recover', async (c) => {
    const correo = correoDe(await leerCuerpo(c))
    await correos.exigirPausa(c, 'recovery', correo)
    await sinDelatar(async () => {
      const cuenta = await cuentaPorCorreo(base, correo)
      if (cuenta) await correos.enviar(c, cuenta, 'recovery')
    })
    exigirSalida()
    return c.json({})
  })

  app.post('/resend', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const correo = correoDe(cuerpo)
    if (texto(cuerpo, 'type') !== 'signup') {
      throw new ErrorDeAuth(400, 'validation_failed', 'Only links of the type signup can be sent again')
    }
    await correos.exigirPausa(c, 'signup', correo)
    await sinDelatar(async () => {
      const cuenta = await cuentaPorCorreo(base, correo)
      if (cuenta?.email_confirmed_at) await correos.recordarCuenta(c, cuenta)
      else if (cuenta) await correos.enviar(c, cuenta, 'signup')
    })
    exigirSalida()
    return c.json({})
  })

  /** Where people come from outside and no mail server is set, the letter lies here: only the operator finds it. */
  function exigirSalida(): void {
    if (ajustes.correo.servidor || !sitioPublico(ajustes)) return
    throw new ErrorDeAuth(500, 'unexpected_failure', 'Error sending the email')
  }

  app.post('/verify', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const token = texto(cuerpo, 'token_hash')
    if (!token) throw new ErrorDeAuth(400, 'validation_failed', 'Verify requires a token_hash')
    const { cuenta, tipo, aMedias } = await usarEnlace(base, token, texto(cuerpo, 'type') ?? '')
    if (aMedias) return c.json({ msg: faltaElOtro })
    return c.json(await abrirPorEnlace(cuenta, tipo, procedenciaConocida(c)))
  })

  // Whatever scans mails opens their links first. So this uses nothing up: the page to which it leads asks, and sends the
  // token back with a POST.
  app.get('/verify', async (c) => {
    const [token, tipo] = [c.req.query('token') ?? '', c.req.query('type') ?? '']
    const enlace = await verEnlace(base, token, tipo)
    if (enlace) return regresar(c, enlace.destino, { token_hash: token, type: tipo, email: enlace.correo })
    const { codigo, message } = caducado()
    return regresar(c, direcciones.destinoSinLlaves(c, c.req.query('redirect_to')), {
      error: 'access_denied',
      error_code: codigo,
      error_description: message,
    })
  })

  function abrirPorEnlace(cuenta: Cuenta, tipo: TipoDeEnlace, desde: Procedencia) {
    return sesiones.abrir(cuenta, tipo === 'recovery' ? 'recovery' : 'otp', desde)
  }

  return app
}

const faltaElOtro = 'Confirmation link accepted. Please proceed to confirm link sent to the other email'

/** Longer than the work of `sinDelatar` takes on a machine that is not overrun. */
const esperaMinimaMs = 500

/** Takes as long whatever the work finds, so that the time does not tell whether an address has an account. */
async function sinDelatar<T>(trabajo: () => Promise<T>): Promise<T> {
  const espera = pausa(esperaMinimaMs)
  try {
    return await trabajo()
  } finally {
    await espera
  }
}

/** Sends a browser back to the page, with what only that page may read behind the `#`. */
function regresar(c: Context, destino: URL, marcas: Record<string, string>): Response {
  destino.hash = new URLSearchParams(marcas).toString()
  return c.redirect(destino.href, 303)
}

function correoDe(cuerpo: Cuerpo): string {
  return exigirCorreo(correoEscrito(cuerpo))
}

function correoEscrito(cuerpo: Cuerpo): string {
  const correo = texto(cuerpo, 'email')
  if (correo) return correo
  throw texto(cuerpo, 'phone')
    ? new ErrorDeAuth(400, 'phone_provider_disabled', 'Phone logins are disabled')
    : new ErrorDeAuth(400, 'validation_failed', 'An email address is required')
}
