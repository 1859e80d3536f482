/*
 * Turns a role key into its Spanish label, capitalising a key outside the table and giving an
 * empty string for no role.
 */
import { conMayuscula } from '@/core/texto/conMayuscula.ts'

const ETIQUETAS_ROL: Readonly<Record<string, string>> = {
  admin: 'Administrador',
  co_admin: 'Co-Administrador',
  mesero: 'Mesero',
  cajero: 'Cajero',
  repartidor: 'Repartidor',
  cocinero: 'Cocinero',
}

export function etiquetaRol(rol: string | null): string {
  if (!rol) return ''
  return ETIQUETAS_ROL[rol] ?? conMayuscula(rol)
}
