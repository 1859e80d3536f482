import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { parametrosEmpresa, urlConEmpresa } from '@/core/empresa/parametrosEmpresa.ts'
import { FaltaConfirmar } from '@/ordering/cuenta/FaltaConfirmar.ts'

interface Respuesta {
  readonly access_token?: string
  readonly refresh_token?: string
  readonly error?: string
  /** Whose mail has still to be confirmed. */
  readonly correo?: string
}

const SIN_RESPUESTA: Respuesta = { error: 'No se pudo conectar. Revisa tu internet.' }

async function pedirSesion(telefono: string, password: string): Promise<Respuesta> {
  try {
    const respuesta = await fetch(urlConEmpresa(`${direccionBackend()}/functions/v1/login-telefono`), {
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        apikey: CLAVE_PUBLICABLE,
        authorization: `Bearer ${CLAVE_PUBLICABLE}`,
      },
      body: JSON.stringify({ ...parametrosEmpresa(), telefono, password }),
      signal: AbortSignal.timeout(PACIENCIA_LARGA_MS),
    })
    return (await respuesta.json()) ?? SIN_RESPUESTA
  } catch {
    return SIN_RESPUESTA
  }
}

/** Signs a customer in by his number. A refusal is thrown, in the words that people read. */
export async function entrarConTelefono(telefono: string, clave: string): Promise<void> {
  const { access_token, refresh_token = '', error, correo } = await pedirSesion(telefono, clave)
  if (correo) throw new FaltaConfirmar(correo)
  if (!access_token) throw new Error(error || 'Número o contraseña incorrectos.')
  const sesion = await clienteBackend.auth.setSession({ access_token, refresh_token })
  if (sesion.error) throw sesion.error
}
