import { generarContrasena } from '@/platform/onboarding/equipo/generarContrasena.ts'

/** What the first people of a restaurant can be hired as. */
export const ROLES_INVITACION = [
  { valor: 'cajero', etiqueta: 'Cajero' },
  { valor: 'mesero', etiqueta: 'Mesero' },
  { valor: 'encargado', etiqueta: 'Encargado' },
  { valor: 'repartidor', etiqueta: 'Repartidor' },
  { valor: 'call_center', etiqueta: 'Call center' },
  { valor: 'co_admin', etiqueta: 'Co-administrador' },
] as const

/** Somebody whom the administrator adds to the team. */
export interface Invitacion {
  /** Also names all tries to add this person. */
  readonly clave: string
  readonly full_name: string
  readonly email: string
  /** Where the access can be sent. */
  readonly telefono: string
  /** Empty once the person was added and the page was reloaded. */
  readonly password: string
  readonly role: (typeof ROLES_INVITACION)[number]['valor']
  /** Nothing before the first try. */
  readonly estado?: 'ok' | 'error'
  readonly error?: string
}

let cuenta = 0

export function nuevaInvitacion(): Invitacion {
  cuenta++
  return {
    clave: `inv-${Date.now().toString(36)}-${cuenta}`,
    full_name: '',
    email: '',
    telefono: '',
    password: generarContrasena(),
    role: 'cajero',
  }
}

type SinContrasena = Omit<Invitacion, 'password'>

/** What a draft may keep: passwords never reach the browser's storage. */
export const invitacionesSinContrasena = (lista: readonly Invitacion[]): SinContrasena[] =>
  lista.map(({ password: _, ...resto }) => resto)

/** The draft's people. Who was added already keeps the password that nobody here knows any more. */
export function restaurarInvitaciones(lista: readonly SinContrasena[]): Invitacion[] {
  if (lista.length === 0) return [nuevaInvitacion()]
  return lista.map((una) => ({ ...una, password: una.estado === 'ok' ? '' : generarContrasena() }))
}

/**
 * The list after a try to add somebody, who by then may have been typed over: the access is what was sent. Null means
 * that it worked.
 */
export function conResultado(
  lista: readonly Invitacion[],
  { error: _, ...enviada }: Invitacion,
  error: string | null,
): Invitacion[] {
  return lista.map((una) => {
    if (una.clave !== enviada.clave) return una
    return error === null
      ? { ...enviada, telefono: una.telefono, estado: 'ok' }
      : { ...una, estado: 'error', error }
  })
}

const escritos = ({ full_name, email }: Invitacion) =>
  [full_name, email].filter((texto) => texto.trim()).length

export const estaLista = (una: Invitacion): boolean => una.estado !== 'ok' && escritos(una) === 2
export const estaIncompleta = (una: Invitacion): boolean => una.estado !== 'ok' && escritos(una) === 1

/** What keeps these people from being added, or the team from being left as it is. */
export function faltaEnEquipo(lista: readonly Invitacion[]): string | null {
  const incompletas = lista.filter(estaIncompleta)
  if (incompletas.length > 0) {
    const frases = incompletas.map(({ full_name, email }) =>
      full_name.trim() ? `a ${full_name.trim()} le falta el correo` : `a ${email.trim()} le falta el nombre`,
    )
    return `Completa o quita: ${frases.join('; ')}.`
  }
  if (lista.some((una) => una.estado === 'ok' || estaLista(una))) return null
  return 'Escribe el nombre y el correo de al menos una persona, o salta este paso.'
}
