/*
 * Holds the roles on offer with their texts, and finds the short one for a role. `formaDe`
 * searches the same list, so a role missing from it opens in the form as `mesero`.
 */
import type { Rol } from '@/core/sesion/Rol.ts'

interface RolOfrecido {
  readonly valor: Rol
  readonly etiqueta: string
  readonly insignia: string
}

/** What somebody can be hired as, with its short name for lists. */
export const ROLES: readonly RolOfrecido[] = [
  { valor: 'admin', insignia: 'Admin', etiqueta: 'Administrador' },
  { valor: 'co_admin', insignia: 'Co-Admin', etiqueta: 'Co-Administrador (casi todo; no cambia al equipo)' },
  { valor: 'mesero', insignia: 'Mesero', etiqueta: 'Mesero' },
  { valor: 'cajero', insignia: 'Cajero', etiqueta: 'Cajero' },
  { valor: 'cocinero', insignia: 'Cocinero', etiqueta: 'Cocinero (pantalla de cocina)' },
  { valor: 'call_center', insignia: 'Call Center', etiqueta: 'Agente Call Center' },
  { valor: 'encargado', insignia: 'Encargado', etiqueta: 'Encargado de Sucursal' },
  { valor: 'inversionista', insignia: 'Inversionista', etiqueta: 'Inversionista (solo su panel)' },
  { valor: 'repartidor', insignia: 'Repartidor', etiqueta: 'Repartidor' },
  { valor: 'sin_rol', insignia: 'Sin Rol Específico', etiqueta: 'Sin Rol Específico' },
]

/**
 * Null and roles outside the list both give "Sin rol", which differs from the listed `sin_rol`
 * with its "Sin Rol Específico".
 */
export const insigniaRol = (rol: string | null): string =>
  ROLES.find(({ valor }) => valor === rol)?.insignia ?? 'Sin rol'
