import { PACIENCIA_MS } from '@/core/conexion/limiteDeEspera.ts'
import type { DatosRegistro } from '@/platform/signup/reglasRegistro.ts'
import { paisDe } from '../../../supabase/functions/_comun/paises.ts'

// The backend's client weighs more than the whole page: it comes when the first letter is typed.
const cargarCliente = () => import('@/core/backend/clienteBackend.ts')

export interface VeredictoDireccion {
  readonly disponible: boolean
  readonly motivo: string | null
  readonly sugerencias: readonly string[]
}

/** What the backend says of an address; null when it could not be asked. */
export async function revisarDireccion(slug: string, nombre: string): Promise<VeredictoDireccion | null> {
  try {
    const { clienteBackend } = await cargarCliente()
    const { data } = await clienteBackend
      .rpc('slug_disponible', { p_slug: slug, ...(nombre && { p_nombre: nombre }) })
      .abortSignal(AbortSignal.timeout(PACIENCIA_MS))
    return data ? leerVeredicto(data) : null
  } catch (causa) {
    console.warn('[registro] no se pudo revisar la dirección', causa)
    return null
  }
}

function leerVeredicto(dicho: unknown): VeredictoDireccion {
  const { available, reason, suggestions } = dicho as RechazoRegistro & { readonly available?: unknown }
  return { disponible: Boolean(available), motivo: reason ?? null, sugerencias: suggestions ?? [] }
}

export interface RespuestaRegistro {
  readonly ok: true
  readonly slug: string
  readonly login_url: string
  readonly email_sent: boolean
  /** Opened with an account that was there: nothing is to be confirmed. */
  readonly conocida?: boolean
}

interface RechazoRegistro {
  readonly error?: string
  readonly code?: string
  readonly fields?: readonly string[]
  readonly reason?: string
  readonly suggestions?: readonly string[]
}

type Resultado = { readonly respuesta: RespuestaRegistro } | { readonly rechazo: RechazoRegistro }

/**
 * Opens the restaurant. Sent again after a lost answer it opens no second one, nor with another mail address where the
 * first was mistyped.
 */
export async function crearRestaurante(datos: DatosRegistro, correoEquivocado?: string): Promise<Resultado> {
  const { zonas, currency } = paisDe(datos.pais)
  try {
    const { invocarFuncion } = await import('@/core/backend/invocarFuncion.ts')
    const { datos: respuesta, fallo } = await invocarFuncion<RespuestaRegistro>('signup-company', {
      restaurant_name: datos.nombre.trim(),
      slug: datos.slug.trim().toLowerCase(),
      owner_name: datos.dueno.trim(),
      email: datos.email.trim(),
      password: datos.password,
      phone: datos.telefono.trim(),
      city: datos.ciudad.trim(),
      country: datos.pais,
      timezone: zonas[0],
      currency,
      accept_terms: true,
      website: datos.website,
      mistyped_email: correoEquivocado,
    })
    if (respuesta?.ok) return { respuesta }
    return { rechazo: respuesta ?? fallo?.rechazo ?? { error: fallo?.mensaje ?? undefined } }
  } catch (causa) {
    // The client itself did not arrive.
    console.error('[registro]', causa)
    return { rechazo: { error: 'No hay conexión. Revisa tu internet e intenta de nuevo.' } }
  }
}

/** Mails the confirmation once more. Gives whether it went out. */
export async function reenviarConfirmacion(email: string, emailRedirectTo: string): Promise<boolean> {
  try {
    const { clienteBackend } = await cargarCliente()
    const { error } = await clienteBackend.auth.resend({
      type: 'signup',
      email,
      options: { emailRedirectTo },
    })
    return !error
  } catch (causa) {
    console.warn('[registro] no se pudo reenviar el correo', causa)
    return false
  }
}
