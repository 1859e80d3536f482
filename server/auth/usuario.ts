import type { Cuenta } from './cuentas.ts'

/** An account as the hosted service shows it to its holder and to the project's functions. */
export function usuarioDe(cuenta: Cuenta) {
  return {
    id: cuenta.id,
    aud: 'authenticated',
    role: 'authenticated',
    email: cuenta.email ?? '',
    phone: cuenta.phone ?? '',
    email_confirmed_at: cuenta.email_confirmed_at ?? undefined,
    confirmed_at: cuenta.email_confirmed_at ?? undefined,
    last_sign_in_at: cuenta.last_sign_in_at ?? undefined,
    banned_until: cuenta.banned_until ?? undefined,
    app_metadata: cuenta.raw_app_meta_data,
    user_metadata: cuenta.raw_user_meta_data,
    identities: [
      {
        identity_id: cuenta.id,
        id: cuenta.id,
        user_id: cuenta.id,
        provider: 'email',
        email: cuenta.email ?? '',
        identity_data: {
          sub: cuenta.id,
          email: cuenta.email ?? '',
          email_verified: cuenta.email_confirmed_at !== null,
          phone_verified: false,
        },
        last_sign_in_at: cuenta.last_sign_in_at ?? undefined,
        created_at: cuenta.created_at,
        updated_at: cuenta.updated_at,
      },
    ],
    created_at: cuenta.created_at,
    updated_at: cuenta.updated_at,
    is_anonymous: false,
  }
}

/**
 * What somebody gets who signs up and has yet to prove that the address is his: the same whether it is taken or not, and
 * nothing of the account behind it.
 */
export function usuarioFicticio(
  correo: string,
  metadatos: Readonly<Record<string, unknown>>,
  id: string = crypto.randomUUID(),
) {
  const ahora = new Date()
  return usuarioDe({
    id,
    email: correo,
    phone: null,
    encrypted_password: null,
    raw_user_meta_data: metadatos,
    raw_app_meta_data: { provider: 'email', providers: ['email'] },
    email_confirmed_at: null,
    last_sign_in_at: null,
    banned_until: null,
    created_at: ahora,
    updated_at: ahora,
  })
}
