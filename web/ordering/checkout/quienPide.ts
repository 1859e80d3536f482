/** `personal` works for the restaurant whose site this is. Elsewhere such a person orders like everybody. */
type QuienPide = 'invitado' | 'cliente' | 'personal'

interface Sesion {
  readonly hayUsuario: boolean
  readonly empresaPersonal: string | null
  readonly empresaSitio: string | null
}

export function quienPide({ hayUsuario, empresaPersonal, empresaSitio }: Sesion): QuienPide {
  if (!hayUsuario) return 'invitado'
  return empresaPersonal && empresaPersonal === empresaSitio ? 'personal' : 'cliente'
}

/** Whoever is no customer orders by name and number. */
export const pideComoInvitado = (quien: QuienPide): boolean => quien !== 'cliente'
