import type { Colaborador } from '@/admin/personal/Colaborador.ts'
import { ROLES } from '@/admin/personal/roles.ts'
import type { Rol } from '@/core/sesion/Rol.ts'

/** What is typed about somebody of the team. */
export interface FormaUsuario {
  readonly full_name: string
  readonly email: string
  /** Of somebody who is there already: empty keeps his password. */
  readonly password: string
  /** One's own password of today, where one's own address changes. */
  readonly actual?: string
  readonly phone: string
  readonly role: Rol
  readonly sucursales: readonly string[]
}

export const USUARIO_NUEVO: FormaUsuario = {
  full_name: '',
  email: '',
  password: '',
  phone: '',
  role: 'mesero',
  sucursales: [],
}

export const formaDe = ({ full_name, email, phone, role, sucursales }: Colaborador): FormaUsuario => ({
  full_name: full_name ?? '',
  email: email ?? '',
  password: '',
  phone: phone ?? '',
  role: ROLES.find(({ valor }) => valor === role)?.valor ?? 'mesero',
  sucursales,
})

const LARGO_CLAVE = 8

/** What is still wrong with the form; null when it can be sent. */
export function revisarUsuario(
  { full_name, email, password, sucursales }: FormaUsuario,
  { nuevo, eligeSucursales }: { readonly nuevo: boolean; readonly eligeSucursales: boolean },
): string | null {
  if (!full_name || (nuevo && !(email && password))) return 'Completa todos los campos'
  if (eligeSucursales && sucursales.length === 0) return 'Elige al menos una sucursal'
  if (!nuevo && password && password.length < LARGO_CLAVE) {
    return `La contraseña nueva debe tener al menos ${LARGO_CLAVE} caracteres`
  }
  return null
}

/** What the backend is told; only those who deliver are called on their way. */
export const datosDe = ({ full_name, email, phone, role }: FormaUsuario) => ({
  full_name,
  email,
  phone: role === 'repartidor' ? phone : null,
  role,
})
