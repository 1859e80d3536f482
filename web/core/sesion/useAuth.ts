import { createContext, use } from 'react'
import type { ResumenSesion } from '@/core/sesion/EstadoSesion.ts'

export interface ValorSesion extends ResumenSesion {
  readonly signIn: (email: string, password: string) => Promise<{ error: Error | null }>
  /** Signs out, also without network; it never fails. */
  readonly signOut: () => Promise<void>
}

export const ContextoSesion = createContext<ValorSesion | null>(null)

/** The signed-in person with restaurant and role. */
export function useAuth(): ValorSesion {
  const valor = use(ContextoSesion)
  if (!valor) throw new Error('useAuth must be used within an AuthProvider')
  return valor
}
