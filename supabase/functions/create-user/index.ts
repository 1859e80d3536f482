import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { deMano, exigirClave, rechazoDeCuenta } from '../_comun/cuentas.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

const PUESTOS =
  /^(admin|co_admin|encargado|cajero|mesero|cocinero|repartidor|call_center|inversionista|sin_rol)$/

// Adds somebody to the team of the admin who asks. An address that has an account already is refused: whoever chose its
// password here would open what its owner has at other restaurants. `alta` is the key of the form that is sent, by which
// `equipo_de_alta` finds whom it has added.
servir(async (peticion) => {
  const { email, password, full_name, phone, role, branch_id, alta } = await leerCuerpo(peticion)
  const clave = exigirClave(password)
  // Refused after the account is made, a post that does not exist would tell which addresses have one, and leave no trace.
  if (!PUESTOS.test(String(role))) throw new Rechazo('Elige un rol')
  const p_company = await respuestaDe(
    comoQuienLlama(peticion).rpc('equipo_permitir_alta', { p_branch: branch_id || null }),
  )
  const backend = comoServicio()
  const { data, error } = await backend.auth.admin.createUser({
    email: String(email ?? ''),
    password: clave,
    email_confirm: true,
    app_metadata: { ...deMano, alta: String(alta || crypto.randomUUID()).slice(0, 100) },
  })
  if (error) throw rechazoDeCuenta(error)
  const { id } = data.user
  try {
    await respuestaDe(
      backend.rpc('equipo_guardar', {
        p_company,
        p_user: id,
        p_full_name: full_name ?? null,
        p_phone: phone ?? null,
        p_role: role ?? null,
        p_branches: branch_id ? [branch_id] : [],
      }),
    )
  } catch (fallo) {
    // An account that is left behind would keep its address from being added again.
    await backend.auth.admin.deleteUser(id)
    throw fallo
  }
  return { success: true, user: { id } }
})
