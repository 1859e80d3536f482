import type { AuthError } from '@supabase/supabase-js'
import type { FormaUsuario } from '@/admin/personal/FormaUsuario.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esperarEnlace } from '@/core/sesion/enlace/enlacesPedidos.ts'

type CambioDeCuenta =
  | { readonly tipo: 'hecho' | 'porConfirmar' }
  /** In the words that people read. */
  | { readonly tipo: 'rechazado'; readonly mensaje: string }

/**
 * Changes one's own address and password, as far as the form says so. Both addresses are asked whether the account may
 * change from one to the other: until both have agreed the old one stays.
 */
export async function cambiarMiCuenta(
  { email, password, actual: claveActual }: FormaUsuario,
  actual: string | null,
): Promise<CambioDeCuenta> {
  const correo = email.trim().toLowerCase()
  const cambiaCorreo = correo !== '' && correo !== actual?.toLowerCase()
  if (!cambiaCorreo && !password) return { tipo: 'hecho' }
  if (cambiaCorreo) {
    esperarEnlace(correo)
    if (actual) esperarEnlace(actual)
  }
  const { data, error } = await clienteBackend.auth.updateUser(
    { ...(cambiaCorreo && { email: correo, current_password: claveActual }), ...(password && { password }) },
    { emailRedirectTo: `${window.location.origin}/pos` },
  )
  if (error) return { tipo: 'rechazado', mensaje: mensajeDeRechazo(error) }
  if (cambiaCorreo && data.user.email !== correo) return { tipo: 'porConfirmar' }
  // Where no mail is confirmed the address is new at once, and the team's list has to learn of it.
  if (cambiaCorreo) await rpcSeguro('cuenta_probada', {})
  return { tipo: 'hecho' }
}

function mensajeDeRechazo({ code, status }: AuthError): string {
  if (code === 'same_password') return 'Esa es tu contraseña actual. Escribe una distinta.'
  if (code === 'invalid_credentials') return 'Esa no es tu contraseña actual. Tu correo sigue igual.'
  if (code === 'email_exists') return 'Ese correo ya tiene una cuenta. Usa otro.'
  if (status === 429) return 'Ya pediste un cambio hace un momento. Espera un minuto.'
  return 'No se pudo cambiar tu correo o tu contraseña. Inténtalo de nuevo.'
}
