/** `personal` works for the restaurant whose site this is, `personal_otra` for another one that alone has his number. */
type QuienPide = 'invitado' | 'cliente' | 'personal' | 'personal_otra'

interface Sesion {
  readonly hayUsuario: boolean
  readonly empresaPersonal: string | null
  readonly empresaSitio: string | null
  /** Whether this restaurant can call him as its customer. */
  readonly conCelular: boolean
}

export function quienPide({ hayUsuario, empresaPersonal, empresaSitio, conCelular }: Sesion): QuienPide {
  if (!hayUsuario) return 'invitado'
  if (!empresaPersonal) return 'cliente'
  if (empresaPersonal === empresaSitio) return 'personal'
  return conCelular ? 'cliente' : 'personal_otra'
}

/** Whoever is no customer orders by name and number. */
export const pideComoInvitado = (quien: QuienPide): boolean => quien !== 'cliente'
