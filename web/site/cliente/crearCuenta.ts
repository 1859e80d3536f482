import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { origenSitioPublico } from '@/core/empresa/origenSitioPublico.ts'
import { esperarEnlace } from '@/core/sesion/enlace/enlacesPedidos.ts'

interface CuentaNueva {
  readonly correo: string
  readonly clave: string
  readonly nombre: string
  /** Ten digits. */
  readonly telefono: string
  readonly aceptaPromos: boolean
  /** Proves that the number is his, where the restaurant has numbers proved. */
  readonly pruebaDelTelefono?: string | undefined
}

/**
 * Makes a customer's account, and signs him in. `existe`: the address has one already. `porConfirmar`: a letter says
 * how he gets in, by its link or with the account that he has. The answer must not tell which.
 */
export async function crearCuenta(cuenta: CuentaNueva): Promise<'abierta' | 'existe' | 'porConfirmar'> {
  esperarEnlace(cuenta.correo)
  const { data, error } = await clienteBackend.auth.signUp({
    email: cuenta.correo,
    password: cuenta.clave,
    options: {
      emailRedirectTo: `${origenSitioPublico()}/`,
      data: {
        full_name: cuenta.nombre,
        phone: cuenta.telefono,
        is_customer: true,
        acepta_promos: cuenta.aceptaPromos,
        ...(cuenta.pruebaDelTelefono && { phone_token: cuenta.pruebaDelTelefono }),
      },
    },
  })
  if (data?.session) return 'abierta'
  // That a mail went out a moment ago says nothing against his password.
  // Nor does that the address has an account, which the hosted service says where nobody has to confirm his.
  const existe = error?.code === 'user_already_exists'
  if (error && !existe && error.code !== 'over_email_send_rate_limit') throw error
  // Whoever knows its password has the account: from another restaurant, or because the answer to his first try got lost.
  const { correo: email, clave: password } = cuenta
  const entrada = await clienteBackend.auth.signInWithPassword({ email, password })
  if (!entrada.error) return 'abierta'
  if (existe) return 'existe'
  // Its letter is on the way since a moment ago: he has pressed again before he read it.
  if (/after \d+ seconds/.test(error?.message ?? '')) return 'porConfirmar'
  if (error) throw error
  return data.user?.identities?.length === 0 ? 'existe' : 'porConfirmar'
}
