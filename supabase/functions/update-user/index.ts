import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { deMano, exigirClave, rechazoDeCuenta } from '../_comun/cuentas.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, servir } from '../_comun/servir.ts'

// Changes somebody of the team of the admin who asks: with `activo` whether he may come in, else who he is. `antes` is what
// the form showed: somebody else may have demoted him since, and whoever only corrects his name does not undo that. `visto` is
// what he leaves behind, as a refusal with the code `deja_cosas` has told it.
servir(async (peticion) => {
  const dicho = await leerCuerpo(peticion)
  const { user_id, activo, password, antes } = dicho
  const p_visto = dicho.visto ?? null
  const admin = comoQuienLlama(peticion)
  const p_user = String(user_id)
  if (typeof activo === 'boolean') {
    await respuestaDe(admin.rpc('equipo_acceso', { p_user, p_activo: activo, p_visto }))
    return { success: true }
  }
  const visto = antes ? (Object(antes) as Readonly<Record<string, unknown>>) : null
  /** Null for what stays as it is. */
  const cambio = (clave: string) =>
    visto && (visto[clave] ?? '') === (dicho[clave] ?? '') ? null : (dicho[clave] ?? null)

  const clave = password ? exigirClave(password) : undefined
  const correo = String(cambio('email') ?? '').trim()
  const p_role = cambio('role')
  const p_company = await respuestaDe(
    admin.rpc('equipo_permitir_cambio', {
      p_user,
      p_role,
      p_email: correo || null,
      p_clave: Boolean(clave),
      p_visto,
    }),
  )
  const backend = comoServicio()
  // The hosted service would say of a taken address only that something failed.
  if (correo && (await respuestaDe(backend.rpc('equipo_correo_ocupado', { p_user, p_email: correo })))) {
    throw rechazoDeCuenta({ code: 'email_exists', message: 'taken' })
  }
  // The changes that may be refused come first, such as an address that somebody else has.
  if (correo || clave) {
    const { error } = await backend.auth.admin.updateUserById(p_user, {
      ...(correo && { email: correo, email_confirm: true }),
      ...(clave && { password: clave }),
      app_metadata: deMano,
    })
    if (error) throw rechazoDeCuenta(error)
  }
  await respuestaDe(
    backend.rpc('equipo_guardar', {
      p_company,
      p_user,
      p_full_name: cambio('full_name'),
      p_phone: cambio('phone'),
      p_role,
    }),
  )
  return { success: true }
})
