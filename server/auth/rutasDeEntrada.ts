import { type Context, Hono } from 'hono'
import { exigirContrasenaValida } from './contrasenas.ts'
import { crearCuenta, cuentaPorCorreo, exigirCorreo } from './cuentas.ts'
import { usarEnlace } from './enlaces.ts'
import { Entrada } from './entrada.ts'
import { ErrorDeAuth } from './errores.ts'
import { type Cuerpo, direccionDe, leerCuerpo, objeto, texto } from './peticion.ts'
import type { Servicios } from './servicios.ts'
import type { SesionEntregada } from './sesiones.ts'
import { usuarioDe, usuarioFicticio } from './usuario.ts'

/** The ways into an account: signing up and in, refreshing, and the links of mails. */
export function rutasDeEntrada({ plataforma, direcciones, sesiones, correos }: Servicios): Hono {
  const { ajustes, base } = plataforma
  const entrada = new Entrada(base)
  const app = new Hono()

  app.post('/signup', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const correo = correoDe(cuerpo)
    const clave = exigirContrasenaValida(texto(cuerpo, 'password'))
    const metadatos = objeto(cuerpo, 'data') ?? {}

    const existente = await cuentaPorCorreo(base, correo)
    if (existente?.email_confirmed_at)
      return c.json({ ...usuarioFicticio(correo, metadatos), identities: [] })
    if (existente) {
      // Its password stays: whoever asks here has not shown that the address is theirs.
      correos.exigirPausa(c, 'signup', correo)
      await correos.enviar(c, existente, 'signup')
      return c.json(usuarioFicticio(correo, metadatos))
    }
    if (ajustes.correo.confirmar) correos.exigirPausa(c, 'signup', correo)
    const cuenta = await crearCuenta(base, {
      email: correo,
      clave,
      metadatos,
      confirmada: !ajustes.correo.confirmar,
    })
    if (cuenta.email_confirmed_at) return c.json(await sesiones.abrir(cuenta, 'password', direccionDe(c)))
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
        return c.json(await sesiones.renovar(texto(cuerpo, 'refresh_token') ?? ''))
      default:
        throw new ErrorDeAuth(400, 'validation_failed', 'unsupported_grant_type')
    }
  })

  app.post('/recover', async (c) => {
    const correo = correoDe(await leerCuerpo(c))
    correos.exigirPausa(c, 'recovery', correo)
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
    correos.exigirPausa(c, 'signup', correo)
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
    const destino = await direcciones.destino(c, c.req.query('redirect_to'))
    try {
      const { sesion, tipo } = await abrirPorEnlace(c, c.req.query('token') ?? '', c.req.query('type') ?? '')
      const { access_token, token_type, refresh_token, expires_in, expires_at } = sesion
      destino.hash = new URLSearchParams({
        access_token,
        expires_at: String(expires_at),
        expires_in: String(expires_in),
        refresh_token,
        token_type,
        type: tipo,
      }).toString()
    } catch (causa) {
      if (!(causa instanceof ErrorDeAuth)) throw causa
      destino.hash = new URLSearchParams({
        error: 'access_denied',
        error_code: causa.codigo,
        error_description: causa.message,
      }).toString()
    }
    return c.redirect(destino.href, 303)
  })

  async function abrirPorEnlace(
    c: Context,
    token: string,
    pedido: string,
  ): Promise<{ sesion: SesionEntregada; tipo: string }> {
    const { cuenta, tipo } = await usarEnlace(base, token, pedido)
    const metodo = tipo === 'recovery' ? 'recovery' : 'otp'
    return { sesion: await sesiones.abrir(cuenta, metodo, direccionDe(c)), tipo }
  }

  return app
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
