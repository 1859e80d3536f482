import type { FormaUsuario } from '@/admin/personal/FormaUsuario.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { avisar } from '@/ui/avisos.tsx'

/**
 * Changes one's own address and password, as far as the form says so. Both addresses are asked whether the account may
 * change from one to the other. Gives what people read when it is refused.
 */
export async function cambiarMiCuenta(
  { email, password }: FormaUsuario,
  actual: string | null,
): Promise<string | null> {
  const correo = email.trim().toLowerCase()
  const cambiaCorreo = correo !== '' && correo !== actual?.toLowerCase()
  if (!cambiaCorreo && !password) return null
  const { data, error } = await clienteBackend.auth.updateUser(
    { ...(cambiaCorreo && { email: correo }), ...(password && { password }) },
    { emailRedirectTo: `${window.location.origin}/pos` },
  )
  if (error) {
    if (error.code === 'same_password') return 'Esa es tu contraseña actual. Escribe una distinta.'
    if (error.code === 'email_exists') return 'Ese correo ya tiene una cuenta. Usa otro.'
    if (error.status === 429) return 'Ya pediste un cambio hace un momento. Espera un minuto.'
    return 'No se pudo cambiar tu correo o tu contraseña. Inténtalo de nuevo.'
  }
  if (cambiaCorreo && data.user.email !== correo) {
    avisar.nota('Falta confirmar tu correo nuevo', {
      descripcion: `Te mandamos un enlace a ${actual} y otro a ${correo}. Entrarás con el nuevo cuando abras los dos.`,
      duracionMs: 15_000,
    })
  }
  return null
}
