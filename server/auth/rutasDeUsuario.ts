import { createHmac, randomBytes } from 'node:crypto'
import { Hono } from 'hono'
import { cifrarContrasena, coincideContrasena, exigirContrasenaValida } from './contrasenas.ts'
import { cambiarCuenta, exigirCorreo } from './cuentas.ts'
import { Entrada } from './entrada.ts'
import { ErrorDeAuth } from './errores.ts'
import { leerCuerpo, objeto, texto } from './peticion.ts'
import { cuentaDelPortador } from './portador.ts'
import { procedenciaConocida, procedenciaDe } from './procedencia.ts'
import type { Servicios } from './servicios.ts'
import { usuarioDe } from './usuario.ts'

/** The line may take so long to break after an answer was sent. */
const RECIENTE_MS = 30_000

/** What signed-in people do with their own account. */
export function rutasDeUsuario({ plataforma, sesiones, correos }: Servicios): Hono {
  const { ajustes, base } = plataforma
  const entrada = new Entrada(base)
  const app = new Hono()
  /**
   * What was answered to the latest change of an account. A browser sends one again by itself when its answer gets lost, and
   * would be told that the password is the old one, though it has just been changed.
   */
  const recientes = new Map<string, { readonly peticion: string; readonly respuesta: object }>()
  const llave = randomBytes(32)

  app.get('/user', async (c) => c.json(usuarioDe((await cuentaDelPortador(c, plataforma)).cuenta)))

  app.put('/user', async (c) => {
    const { cuenta, sesion } = await cuentaDelPortador(c, plataforma)
    const cuerpo = await leerCuerpo(c)
    const peticion = createHmac('sha256', llave)
      .update(JSON.stringify([sesion, cuerpo]))
      .digest('base64')
    const correo = texto(cuerpo, 'email') ? exigirCorreo(texto(cuerpo, 'email')) : undefined
    const escrita = texto(cuerpo, 'password')
    const clave = escrita === undefined ? undefined : exigirContrasenaValida(escrita)
    const yaEsSuya = clave && (await coincideContrasena(clave, cuenta.encrypted_password, cuenta.id))
    const ultima = recientes.get(cuenta.id)
    if (ultima?.peticion === peticion && yaEsSuya !== false) return c.json(ultima.respuesta)
    if (yaEsSuya) {
      throw new ErrorDeAuth(422, 'same_password', 'New password should be different from the old password.')
    }
    const correoNuevo = correo !== cuenta.email ? correo : undefined
    if (correoNuevo && cuenta.email && cuenta.encrypted_password) {
      // Whoever finds a session open would else take the account for good.
      await entrada.comprobar(cuenta.email, texto(cuerpo, 'current_password') ?? '', procedenciaDe(c))
    }
    const porConfirmar = ajustes.correo.confirmar ? correoNuevo : undefined
    // Whether somebody has that address already is told to whoever opens the link in its mail.
    // Both addresses get a letter.
    for (const para of porConfirmar ? [porConfirmar, cuenta.email] : []) {
      if (para) await correos.exigirPausa(c, 'email_change', para)
    }

    const cambios = {
      cifrada: clave && (await cifrarContrasena(clave)),
      email: porConfirmar ? undefined : correo,
      metadatos: objeto(cuerpo, 'data'),
      sesionPropia: sesion,
    }
    const cambiada = await base.transaccion((tx) => cambiarCuenta(tx, cuenta.id, cambios))
    if (!cambiada) throw new ErrorDeAuth(403, 'user_not_found', 'User from sub claim in JWT does not exist')
    await sesiones.recordar(cuenta.id, procedenciaConocida(c))
    if (porConfirmar) await correos.preguntarPorCambio(c, cambiada, porConfirmar)
    else if (correoNuevo) await correos.avisarDelCambio(c, cuenta, correoNuevo)
    const respuesta = { ...usuarioDe(cambiada), new_email: porConfirmar }
    // All else may come twice. Kept, it would fill the memory for whoever changes his data in a loop.
    if (!clave && !correoNuevo) return c.json(respuesta)
    const reciente = { peticion, respuesta }
    recientes.set(cuenta.id, reciente)
    setTimeout(() => {
      if (recientes.get(cuenta.id) === reciente) recientes.delete(cuenta.id)
    }, RECIENTE_MS).unref()
    return c.json(respuesta)
  })

  app.post('/logout', async (c) => {
    const alcance = c.req.query('scope') ?? 'global'
    if (alcance !== 'global' && alcance !== 'local' && alcance !== 'others') {
      throw new ErrorDeAuth(400, 'validation_failed', `Unsupported logout scope "${alcance}"`)
    }
    const { cuenta, sesion } = await cuentaDelPortador(c, plataforma)
    await sesiones.cerrar(cuenta.id, sesion, alcance)
    return c.body(null, 204)
  })

  return app
}
