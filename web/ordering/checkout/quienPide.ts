/** `personal` works for the restaurant whose site this is, `personal_otra` for another one. */
export type QuienPide = 'invitado' | 'cliente' | 'personal' | 'personal_otra'

interface Sesion {
  readonly hayUsuario: boolean
  readonly rol: string | null
  readonly empresaPersonal: string | null
  readonly empresaSitio: string | null
}

export function quienPide({ hayUsuario, rol, empresaPersonal, empresaSitio }: Sesion): QuienPide {
  if (!hayUsuario) return 'invitado'
  if (!rol && !empresaPersonal) return 'cliente'
  return empresaPersonal && empresaPersonal === empresaSitio ? 'personal' : 'personal_otra'
}

/** Whoever is no customer orders by name and number. */
export const pideComoInvitado = (quien: QuienPide): boolean => quien !== 'cliente'
