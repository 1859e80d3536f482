import { crearCuenta, cuentaPorCorreo } from './auth/cuentas.ts'
import type { Ejecutor } from './database/base.ts'

interface Operadores {
  /** Whether the address has become one of them now. */
  readonly nombrado: boolean
  readonly correos: readonly string[]
}

/**
 * Makes the account with that address the platform's first operator, as long as nobody has come in who could name him: a
 * mistyped one would lock its owner out, and let a stranger in. He chooses his password by a link in his mail.
 */
export async function nombrarOperador(tx: Ejecutor, correo: string): Promise<Operadores> {
  const [tabla] = await tx.consultar<{ existe: boolean }>(
    `select to_regclass('public.platform_admins') is not null as existe`,
  )
  if (!tabla?.existe) return { nombrado: false, correos: [] }
  const operadores = await tx.consultar<{ email: string; alguien_entro: boolean }>(
    // Whoever was added in the console may come in later: somebody had to be there to add him.
    `select u.email, coalesce(u.last_sign_in_at > a.created_at, false)
       or exists (select from public.platform_audit where action = 'plataforma.admin_agregar') as alguien_entro
     from public.platform_admins a join auth.users u on u.id = a.user_id order by a.created_at, u.email`,
  )
  const correos = operadores.map(({ email }) => email)
  if (correos.includes(correo.toLowerCase()) || operadores.some(({ alguien_entro }) => alguien_entro)) {
    return { nombrado: false, correos }
  }
  await tx.consultar('delete from public.platform_admins')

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
  return { nombrado: true, correos: [correo] }
}
