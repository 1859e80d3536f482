import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { FaltaConfirmar } from '@/ordering/cuenta/FaltaConfirmar.ts'
import { preguntarSinCuenta } from '@/site/cliente/preguntarSinCuenta.ts'

interface Respuesta {
  readonly access_token?: string
  readonly refresh_token?: string
  readonly error?: string
  /** Whose mail has still to be confirmed. */
  readonly correo?: string
}

/** Signs a customer in by his number. A refusal is thrown, in the words that people read. */
export async function entrarConTelefono(telefono: string, clave: string): Promise<void> {
  const {
    access_token,
    refresh_token = '',
    error,
    correo,
  } = await preguntarSinCuenta<Respuesta>('login-telefono', { telefono, password: clave })
  if (correo) throw new FaltaConfirmar(correo)
  if (!access_token) throw new Error(error || 'Número o contraseña incorrectos.')
  const sesion = await clienteBackend.auth.setSession({ access_token, refresh_token })
  if (sesion.error) throw sesion.error
}
