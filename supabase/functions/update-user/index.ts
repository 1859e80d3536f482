import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { exigirClave, rechazoDeCuenta } from '../_comun/cuentas.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, servir } from '../_comun/servir.ts'

// Changes somebody of the team of the admin who asks: with `activo` whether he may come in, else who he is.
servir(async (peticion) => {
  const { user_id, activo, full_name, email, phone, role, password } = await leerCuerpo(peticion)
  const admin = comoQuienLlama(peticion)
  const p_user = String(user_id)
  if (typeof activo === 'boolean') {
    await respuestaDe(admin.rpc('equipo_acceso', { p_user, p_activo: activo }))
    return { success: true }
  }
  const clave = password ? exigirClave(password) : undefined
  const correo = typeof email === 'string' ? email.trim() : ''
  const p_role = role ?? null
  const p_company = await respuestaDe(
    admin.rpc('equipo_permitir_cambio', { p_user, p_role, p_email: correo || null, p_clave: Boolean(clave) }),
  )
  const backend = comoServicio()
  // The changes that may be refused come first, such as an address that somebody else has.
  if (correo || clave) {
    const { error } = await backend.auth.admin.updateUserById(p_user, {
      ...(correo && { email: correo, email_confirm: true }),
      ...(clave && { password: clave }),
    })
    if (error) throw rechazoDeCuenta(error)
  }
  await respuestaDe(
    backend.rpc('equipo_guardar', {
      p_company,
      p_user,
      p_full_name: full_name ?? null,
      p_phone: phone ?? null,
      p_role,
    }),
  )
  return { success: true }
})
