/*
 * Serves account administration over HTTP: creating, listing, reading, changing and deleting
 * accounts, inviting people and generating links. A middleware demands administrator rights before
 * a handler runs. Handlers check the request's fields, pass them to the account functions on the
 * shared `base`, and answer with what `usuarioDe` makes of the account. Refusals are thrown as
 * `ErrorDeAuth`, so a handler stops at the first one.
 */
import { Hono } from 'hono'
import { cifrarContrasena, exigirContrasenaValida } from './contrasenas.ts'
import {
  borrarCuenta,
  type Cuenta,
  cambiarCuenta,
  correoOcupado,
  crearCuenta,
  cuentaPorCorreo,
  cuentaPorId,
  exigirCorreo,
  listarCuentas,
} from './cuentas.ts'
import { leerDuracion } from './duracion.ts'
import { esTipoDeEnlace, type TipoDeEnlace } from './enlaces.ts'
import { ErrorDeAuth } from './errores.ts'
import { type Cuerpo, leerCuerpo, logico, objeto, texto } from './peticion.ts'
import { exigirAdministracion } from './portador.ts'
import type { Servicios } from './servicios.ts'
import { usuarioDe } from './usuario.ts'

/** What the project's own functions do with anybody's account; the service key opens these doors. */
export function rutasDeAdministracion({ plataforma, correos }: Servicios): Hono {
  const { base } = plataforma
  const app = new Hono()
  for (const ruta of ['/admin/*', '/invite']) {
    app.use(ruta, async (c, next) => {
      await exigirAdministracion(c, plataforma)
      await next()
    })
  }

  app.post('/admin/users', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const id = texto(cuerpo, 'id')
    const cuenta = await crearCuenta(base, {
      id: id && exigirId(id),
      email: texto(cuerpo, 'email') ?? '',
      cifrada: await cifrar(texto(cuerpo, 'password')),
      telefono: texto(cuerpo, 'phone'),
      metadatos: objeto(cuerpo, 'user_metadata'),
      metadatosDeAplicacion: objeto(cuerpo, 'app_metadata'),
      confirmada: logico(cuerpo, 'email_confirm') ?? false,
      bloqueadaHasta: bloqueoDe(cuerpo),
    })
    return c.json(usuarioDe(cuenta))
  })

  app.get('/admin/users', async (c) => {
    // Missing, unreadable or zero becomes page 1 through `||`, and a negative number is raised to
    // 1.
    const pagina = Math.max(1, Number.parseInt(c.req.query('page') ?? '', 10) || 1)
    // Kept within 1 and 1000: 5000 gives 1000, -5 gives 1, but 0 counts as absent and gives 50.
    const porPagina = Math.min(1000, Math.max(1, Number.parseInt(c.req.query('per_page') ?? '', 10) || 50))
    const { cuentas, total } = await listarCuentas(base, pagina, porPagina)
    // 120 accounts at 50 a page make 3 pages. With no accounts it is still 1, so the `last` link
    // never names page 0.
    const ultima = Math.max(1, Math.ceil(total / porPagina))
    const enlace = (numero: number, relacion: string) =>
      `</admin/users?page=${numero}&per_page=${porPagina}>; rel="${relacion}"`
    c.header('x-total-count', String(total))
    c.header(
      'link',
      [...(pagina < ultima ? [enlace(pagina + 1, 'next')] : []), enlace(ultima, 'last')].join(', '),
    )
    return c.json({ users: cuentas.map(usuarioDe), aud: 'authenticated' })
  })

  app.get('/admin/users/:id', async (c) =>
    c.json(usuarioDe(exigir(await cuentaPorId(base, exigirId(c.req.param('id')))))),
  )

  app.put('/admin/users/:id', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const id = exigirId(c.req.param('id'))
    // Undefined stands for a field that was not sent. Unlike at creation, `email_confirm` gets no
    // default here, so its absence stays distinguishable from false.
    const cambios = {
      email: texto(cuerpo, 'email') || undefined,
      cifrada: await cifrar(texto(cuerpo, 'password')),
      telefono: texto(cuerpo, 'phone'),
      metadatos: objeto(cuerpo, 'user_metadata'),
      metadatosDeAplicacion: objeto(cuerpo, 'app_metadata'),
      confirmada: logico(cuerpo, 'email_confirm'),
      bloqueadaHasta: bloqueoDe(cuerpo),
    }
    // The password was hashed above, so the transaction does not stay open for that slow work.
    return c.json(usuarioDe(exigir(await base.transaccion((tx) => cambiarCuenta(tx, id, cambios)))))
  })

  app.delete('/admin/users/:id', async (c) => {
    // A DELETE may come without a body. Failed parsing becomes null, and the deletion goes on.
    const cuerpo = await c.req.json<Cuerpo | null>().catch(() => null)
    if (cuerpo?.should_soft_delete === true) {
      throw new ErrorDeAuth(400, 'validation_failed', 'Accounts are deleted for good or banned, not hidden')
    }
    if (!(await borrarCuenta(base, exigirId(c.req.param('id'))))) throw desconocida()
    return c.json({})
  })

  app.post('/invite', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const cuenta = await crearCuenta(base, {
      email: texto(cuerpo, 'email') ?? '',
      metadatos: objeto(cuerpo, 'data'),
      confirmada: false,
    })
    await correos.enviar(c, cuenta, 'invite')
    return c.json(usuarioDe(cuenta))
  })

  app.post('/admin/generate_link', async (c) => {
    const cuerpo = await leerCuerpo(c)
    const tipo = cuerpo.type
    if (!esTipoDeEnlace(tipo) || tipo === 'email_change') {
      throw new ErrorDeAuth(400, 'validation_failed', 'Unsupported type of link')
    }
    const cuenta = await cuentaParaEnlace(cuerpo, tipo)
    const { url, token, destino } = await correos.enlace(c, cuenta, tipo)
    return c.json({
      ...usuarioDe(cuenta),
      action_link: url,
      hashed_token: token,
      redirect_to: destino,
      verification_type: tipo,
    })
  })

  /** A link for somebody who has no account yet makes one, except where there must already be a password to replace. */
  async function cuentaParaEnlace(cuerpo: Cuerpo, tipo: TipoDeEnlace): Promise<Cuenta> {
    const email = exigirCorreo(texto(cuerpo, 'email'))
    const existente = await cuentaPorCorreo(base, email)
    // Only a confirmed account blocks signup and invite; an unconfirmed one is reused by the next
    // return.
    if (existente && (tipo === 'signup' || tipo === 'invite') && existente.email_confirmed_at) {
      throw correoOcupado()
    }
    if (existente) return existente
    if (tipo === 'recovery') throw desconocida()
    // Only signup demands a password; the other types that get this far create the account without
    // one.
    const clave = tipo === 'signup' ? exigirContrasenaValida(texto(cuerpo, 'password')) : undefined
    const cifrada = clave && (await cifrarContrasena(clave))
    return crearCuenta(base, { email, cifrada, metadatos: objeto(cuerpo, 'data'), confirmada: false })
  }

  return app
}

/**
 * An empty password counts as none: it gives undefined and is neither validated nor hashed.
 */
async function cifrar(contrasena: string | undefined): Promise<string | undefined> {
  return contrasena ? cifrarContrasena(exigirContrasenaValida(contrasena)) : undefined
}

/**
 * Three results: undefined when no duration was sent, null for `none`, otherwise the end of the
 * ban. The duration is added as milliseconds, so 3,600,000 ends it one hour from now.
 */
function bloqueoDe(cuerpo: Cuerpo): Date | null | undefined {
  const duracion = texto(cuerpo, 'ban_duration')
  if (duracion === undefined) return undefined
  return duracion === 'none' ? null : new Date(Date.now() + leerDuracion(duracion))
}

/**
 * Checks only the grouping 8-4-4-4-12 of hex digits, in either case, and returns the id unchanged.
 */
function exigirId(id: string): string {
  if (/^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(id)) return id
  throw new ErrorDeAuth(400, 'validation_failed', 'The id of a user must be an UUID')
}

function exigir(cuenta: Cuenta | undefined): Cuenta {
  if (!cuenta) throw desconocida()
  return cuenta
}

/**
 * Returns the error instead of throwing it, so that the `throw` at the caller lets TypeScript
 * narrow the account to a defined one.
 */
function desconocida(): ErrorDeAuth {
  return new ErrorDeAuth(404, 'user_not_found', 'User not found')
}
