import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type { Plataforma } from '../plataforma.ts'
import { Correos } from './correos.ts'
import { Direcciones } from './direcciones.ts'
import { ErrorDeAuth, responderError } from './errores.ts'
import { rutasDeAdministracion } from './rutasDeAdministracion.ts'
import { rutasDeEntrada } from './rutasDeEntrada.ts'
import { rutasDeUsuario } from './rutasDeUsuario.ts'
import type { Servicios } from './servicios.ts'
import { Sesiones } from './sesiones.ts'

export function crearAuth(plataforma: Plataforma): Hono {
  const direcciones = new Direcciones(plataforma)
  const servicios: Servicios = {
    plataforma,
    direcciones,
    sesiones: new Sesiones(plataforma.base, plataforma.claves),
    correos: new Correos(plataforma, direcciones),
  }
  const app = new Hono()
  app.onError(responderError)
  app.use(
    bodyLimit({
      maxSize: 100 * 1024,
      onError: (c) =>
        responderError(new ErrorDeAuth(413, 'validation_failed', 'Request body is too large'), c),
    }),
  )
  app.use(async (c, next) => {
    await next()
    c.header('cache-control', 'no-store')
  })
  app.get('/health', (c) => c.json({ name: 'auth', description: 'Accounts and sessions' }))
  app.get('/settings', (c) =>
    c.json({
      external: { email: true, phone: false },
      disable_signup: false,
      mailer_autoconfirm: !plataforma.ajustes.correo.confirmar,
    }),
  )
  // Tokens are signed with a secret key, so there is none to publish; the client library then asks `/user`.
  app.get('/.well-known/jwks.json', (c) => c.json({ keys: [] }))
  app.route('/', rutasDeEntrada(servicios))
  app.route('/', rutasDeUsuario(servicios))
  app.route('/', rutasDeAdministracion(servicios))
  return app
}
