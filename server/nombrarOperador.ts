import { crearCuenta, cuentaPorCorreo } from './auth/cuentas.ts'
import type { Ejecutor } from './database/base.ts'

/**
 * Makes the account with that address the platform's first operator, as long as there is none who could name him. He
 * chooses his password by a link in his mail. Tells whether this has happened now.
 */
export async function nombrarOperador(tx: Ejecutor, correo: string): Promise<boolean> {
  const [tabla] = await tx.consultar<{ existe: boolean }>(
    `select to_regclass('public.platform_admins') is not null as existe`,
  )
  if (!tabla?.existe) return false
  const operadores = await tx.consultar('select from public.platform_admins limit 1')
  if (operadores.length > 0) return false

  const conocida = await cuentaPorCorreo(tx, correo)
  const { id } = conocida ?? (await crearCuenta(tx, { email: correo, confirmada: true }))
  if (conocida) {
    // Anybody can sign up with this address and have its owner open the link, and a restaurant chooses passwords for its
    // staff: whoever did would get in.
    await tx.consultar(
      `update auth.users set encrypted_password = null, email_confirmed_at = coalesce(email_confirmed_at, now()),
         raw_app_meta_data = raw_app_meta_data - 'clave_ajena' where id = $1`,
      [id],
    )
    await tx.consultar('delete from auth.sessions where user_id = $1', [id])
    await tx.consultar('delete from auth.one_time_tokens where user_id = $1', [id])
  }
  await tx.consultar('insert into public.platform_admins (user_id) values ($1)', [id])
  return true
}
