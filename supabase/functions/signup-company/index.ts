import { comoServicio } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { direccionDe, leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'
import { leerSolicitud, type Solicitud } from './leerSolicitud.ts'

/** What the database says of an address for a restaurant. */
interface Direccion {
  readonly available: boolean
  readonly reason?: string
  readonly suggestions?: readonly string[]
}

// Opens a restaurant with the account of its administrator, who comes in by the link that is mailed to him.
servir(async (peticion) => {
  const cuerpo = await leerCuerpo(peticion)
  const solicitud = leerSolicitud(cuerpo)
  const login_url = await respuestaDe<string | null>(
    comoServicio().rpc('alta_permitir', {
      p_slug: solicitud.slug,
      p_origen: peticion.headers.get('origin'),
      p_visitante: direccionDe(peticion),
    }),
  )
  if (!login_url) {
    throw new Rechazo(
      'Se crearon muchos restaurantes desde tu conexión. Espera una hora e intenta de nuevo.',
      {
        estado: 429,
      },
    )
  }
  const lista = { ok: true, slug: solicitud.slug, login_url }
  // People do not see this field. A robot that hears of a refusal tries without it.
  if (cuerpo.website) return { ...lista, email_sent: true }

  // Whoever only names the other form's address has not sent it: his own would be refused after the account was looked for.
  const equivocada = await laEquivocada(solicitud)
  const suyos = equivocada ? [solicitud.correo, solicitud.correoEquivocado] : [solicitud.correo]
  exigirDireccion(
    await respuestaDe<Direccion | null>(
      comoServicio().rpc('alta_revisar', {
        p_slug: solicitud.slug,
        p_nombre: solicitud.nombre,
        p_pais: solicitud.pais,
        p_correos: suyos.map((correo) => correo.toLowerCase()),
      }),
    ),
  )
  const { usuario, conocida } = await abrir(solicitud, equivocada)
  // He has proven his address long ago, and comes in with the password that he has.
  if (conocida) return { ...lista, email_sent: false, conocida }
  const { auth } = comoServicio()
  // The link in the mail opens the account where it was made for, and nowhere else.
  await auth.admin.updateUserById(usuario, { app_metadata: { sitio: new URL(login_url).hostname } })
  const { error } = await auth.resend({
    type: 'signup',
    email: solicitud.correo,
    options: { emailRedirectTo: login_url },
  })
  // A form that comes again has had its mail a moment ago.
  if (error && error.status !== 429) console.error('The confirmation was not sent:', error.message)
  return { ...lista, email_sent: !error }
})

/** Refuses a form whose address somebody has, or whose country is not offered. */
function exigirDireccion(direccion: Direccion | null): void {
  if (!direccion) throw new Rechazo('Elige un país de la lista.', { datos: { fields: ['country'] } })
  if (direccion.available) return
  const { reason, suggestions } = direccion
  throw new Rechazo('Elige otra dirección web para tu restaurante.', {
    estado: 409,
    codigo: 'slug_unavailable',
    datos: { fields: ['slug'], reason, suggestions },
  })
}

/** Makes account and restaurant, or neither. `conocida`: somebody has opened it with the account that he orders with. */
async function abrir(
  solicitud: Solicitud,
  p_equivocada: string | null,
): Promise<{ readonly usuario: string; readonly conocida: boolean }> {
  const backend = comoServicio()
  const { data, error } = await backend.auth.admin.createUser({
    email: solicitud.correo,
    password: solicitud.clave,
    email_confirm: false,
  })
  const antes = error?.code === 'email_exists' ? await cuentaDeAntes(solicitud) : null
  const propia = error?.code === 'email_exists' && !antes ? await cuentaPropia(solicitud) : null
  const usuario = data.user?.id ?? antes ?? propia
  if (!usuario) throw rechazoDeCuenta(error?.code, error?.message)
  try {
    exigirDireccion(
      await respuestaDe<Direccion | null>(
        backend.rpc('alta_abrir', {
          p_usuario: usuario,
          p_slug: solicitud.slug,
          p_nombre: solicitud.nombre,
          p_dueno: solicitud.dueno,
          p_telefono: solicitud.telefono,
          p_ciudad: solicitud.ciudad,
          p_pais: solicitud.pais,
          p_equivocada,
        }),
      ),
    )
    return { usuario, conocida: propia !== null }
  } catch (fallo) {
    if (data.user) await backend.rpc('alta_deshacer', { p_usuario: usuario })
    throw fallo
  }
}

/**
 * The account of the same form with a mistyped address. The restaurant would else keep its own name from itself, and a
 * stranger the link that leads into it.
 */
const laEquivocada = async ({ correoEquivocado, clave }: Solicitud): Promise<string | null> =>
  correoEquivocado ? cuentaDeAntes({ correo: correoEquivocado, clave }) : null

/**
 * The account that the same form has made before, when its answer got lost. Only whoever knows its password sent that
 * form, and nobody has confirmed the address since.
 */
async function cuentaDeAntes({ correo, clave }: Pick<Solicitud, 'correo' | 'clave'>): Promise<string | null> {
  const usuario = await respuestaDe<string | null>(
    comoServicio().rpc('alta_sin_confirmar', { p_correo: correo }),
  )
  if (!usuario) return null
  const { error } = await comoServicio().auth.signInWithPassword({ email: correo, password: clave })
  return error?.code === 'email_not_confirmed' ? usuario : null
}

/** The account of somebody who has ordered somewhere: whoever knows its password may open a restaurant with it. */
async function cuentaPropia({ correo, clave }: Solicitud): Promise<string | null> {
  const { auth } = comoServicio()
  const { data } = await auth.signInWithPassword({ email: correo, password: clave })
  if (!data.user) return null
  await auth.signOut({ scope: 'local' })
  return data.user.id
}

function rechazoDeCuenta(codigo = '', mensaje = ''): Error {
  switch (codigo) {
    case 'email_exists':
      return new Rechazo('Ese correo ya tiene cuenta.', { estado: 409, codigo })
    case 'weak_password':
      return new Rechazo('Esa contraseña es fácil de adivinar. Elige otra.', {
        datos: { fields: ['password'] },
      })
    case 'validation_failed':
      return new Rechazo('Revisa tu correo y tu contraseña: uno de los dos no es válido.', {
        datos: { fields: ['email', 'password'] },
      })
    default:
      return new Error(mensaje)
  }
}
