import { type Context, Hono } from 'hono'
import { cifrarContrasena, coincideContrasena, exigirContrasenaValida } from './contrasenas.ts'
import { crearCuenta, cuentaPorCorreo, descartarAlta, exigirCorreo } from './cuentas.ts'
import { usarEnlace } from './enlaces.ts'
import { Entrada } from './entrada.ts'
import { demasiadasPeticiones, ErrorDeAuth } from './errores.ts'
import { Limite } from './limite.ts'
import { type Cuerpo, direccionDe, leerCuerpo, objeto, texto } from './peticion.ts'
import type { Servicios } from './servicios.ts'
import { usuarioDe, usuarioFicticio } from './usuario.ts'

/** The ways into an account: signing up and in, refreshing, and the links of mails. */
export function rutasDeEntrada({ plataforma, direcciones, sesiones, correos }: Servicios): Hono {
  const { ajustes, base } = plataforma
  const entrada = new Entrada(base)
  // Room for a full dining room that joins the club over one Wi-Fi.
  const altas = new Limite(base, 'alta', 60, 15 * 60)
  const app = new Hono()

  app.post('/signup', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const correo = correoDe(cuerpo)
    const clave = exigirContrasenaValida(texto(cuerpo, 'password'))
    const metadatos = objeto(cuerpo, 'data') ?? {}

    const direccion = direccionDe(c)
    if (direccion && (await altas.contar(direccion))) throw demasiadasPeticiones()
    const existente = await cuentaPorCorreo(base, correo)
    if (existente?.email_confirmed_at)
      return c.json({ ...usuarioFicticio(correo, metadatos), identities: [] })
    if (existente) {
      // Before the pause, which somebody else's sign-up may have caused.
      const esLaMisma = await coincideContrasena(clave, existente.encrypted_password, 'altas')
      if (!esLaMisma) await descartarAlta(base, existente)
      await correos.exigirPausa(c, 'signup', correo)
      await correos.enviar(c, existente, 'signup')
      return c.json(usuarioFicticio(correo, metadatos))
    }
    if (ajustes.correo.confirmar) await correos.exigirPausa(c, 'signup', correo)
    const cuenta = await crearCuenta(base, {
      email: correo,
      cifrada: await cifrarContrasena(clave),
      metadatos,
      confirmada: !ajustes.correo.confirmar,
    })
    if (cuenta.email_confirmed_at) return c.json(await sesiones.abrir(cuenta, 'password', direccion))
    await correos.enviar(c, cuenta, 'signup')
    return c.json(usuarioDe(cuenta))
  })

  app.post('/token', async (c) => {
    const cuerpo = await leerCuerpo(c)
    switch (c.req.query('grant_type')) {
      case 'password': {
        const cuenta = await entrada.comprobar(
          correoEscrito(cuerpo),
          texto(cuerpo, 'password') ?? '',
          direccionDe(c),
        )
        return c.json(await sesiones.abrir(cuenta, 'password', direccionDe(c)))
      }
      case 'refresh_token':
        return c.json(await sesiones.renovar(texto(cuerpo, 'refresh_token') ?? '', direccionDe(c)))
      default:
        throw new ErrorDeAuth(400, 'validation_failed', 'unsupported_grant_type')
    }
  })

  app.post('/recover', async (c) => {
    const correo = correoDe(await leerCuerpo(c))
    await correos.exigirPausa(c, 'recovery', correo)
    const cuenta = await cuentaPorCorreo(base, correo)
    if (cuenta) await correos.enviar(c, cuenta, 'recovery')
    return c.json({})
  })

  app.post('/resend', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const correo = correoDe(cuerpo)
    if (texto(cuerpo, 'type') !== 'signup') {
      throw new ErrorDeAuth(400, 'validation_failed', 'Only links of the type signup can be sent again')
    }
    await correos.exigirPausa(c, 'signup', correo)
    const cuenta = await cuentaPorCorreo(base, correo)
    if (cuenta && !cuenta.email_confirmed_at) await correos.enviar(c, cuenta, 'signup')
    return c.json({})
  })

  app.post('/verify', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const token = texto(cuerpo, 'token_hash')
    if (!token) throw new ErrorDeAuth(400, 'validation_failed', 'Verify requires a token_hash')
    return c.json((await abrirPorEnlace(c, token, texto(cuerpo, 'type') ?? '')).sesion)
  })

  app.get('/verify', async (c) => {
    // Mail scanners look at links with HEAD; that must not use them up.
    if (c.req.method === 'HEAD') return c.body(null, 200)
    try {
      const { sesion, tipo, destino } = await abrirPorEnlace(
        c,
        c.req.query('token') ?? '',
        c.req.query('type') ?? '',
      )
      const { access_token, token_type, refresh_token, expires_in, expires_at } = sesion
      return regresar(c, destino, {
        access_token,
        expires_at: String(expires_at),
        expires_in: String(expires_in),
        refresh_token,
        token_type,
        type: tipo,
      })
    } catch (causa) {
      if (!(causa instanceof ErrorDeAuth)) throw causa
      return regresar(c, await direcciones.destino(c, c.req.query('redirect_to'), null), {
        error: 'access_denied',
        error_code: causa.codigo,
        error_description: causa.message,
      })
    }
  })

  async function abrirPorEnlace(c: Context, token: string, pedido: string) {
    const { cuenta, tipo, destino } = await usarEnlace(base, token, pedido)
    const metodo = tipo === 'recovery' ? 'recovery' : 'otp'
    return { sesion: await sesiones.abrir(cuenta, metodo, direccionDe(c)), tipo, destino }
  }

  return app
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
