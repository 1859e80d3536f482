import type { Empresa } from '@/core/empresa/Empresa.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'

/** How long somebody may work without network after the backend last confirmed the role. */
export const HORAS_SIN_CONEXION = 18

/**
 * Who may go on working while the backend cannot be reached, and the restaurant to do it in. It holds no
 * credentials: the session stays where the backend client keeps it.
 */
export interface PermisoSinConexion {
  v: 1
  user_id: string
  email: string | null
  role: string
  company_id: string
  perfil: { full_name: string | null }
  /** Null until the restaurant was loaded once on line; without it the permit allows nothing. */
  company: Empresa | null
  /** Address under which the restaurant was found: another restaurant's address gets nothing out of the permit. */
  host: string | null
  branches: Sucursal[] | null
  sucursal_actual: string | null
  verificado_en: number
  vence_en: number
}

export interface RolConfirmado {
  user_id: string
  email: string | null
  role: string
  company_id: string
  full_name: string | null
}

export type EvaluacionPermiso =
  { tipo: 'ninguno' } | { tipo: 'vigente' | 'vencido'; permiso: PermisoSinConexion }

export function evaluarPermiso(
  permiso: PermisoSinConexion | null,
  userId: string | null | undefined,
  ahora = Date.now(),
): EvaluacionPermiso {
  if (!permiso || !userId || permiso.user_id !== userId) return { tipo: 'ninguno' }
  if (permiso.company?.id !== permiso.company_id) return { tipo: 'ninguno' }
  return { tipo: permiso.vence_en > ahora ? 'vigente' : 'vencido', permiso }
}

/** The permit after the backend confirmed a role. Another person or restaurant starts from nothing. */
export function renovarPermiso(
  anterior: PermisoSinConexion | null,
  rol: RolConfirmado,
  ahora: number,
): PermisoSinConexion {
  const { full_name, ...quien } = rol
  const previo = anterior?.user_id === rol.user_id && anterior.company_id === rol.company_id ? anterior : null
  return {
    v: 1,
    ...quien,
    perfil: { full_name: full_name ?? previo?.perfil.full_name ?? null },
    company: previo?.company ?? null,
    host: previo?.host ?? null,
    branches: previo?.branches ?? null,
    sucursal_actual: previo?.sucursal_actual ?? null,
    verificado_en: ahora,
    vence_en: ahora + HORAS_SIN_CONEXION * 3_600_000,
  }
}

/** Reads a stored permit. Whatever an older version or a stranger's hand left there counts as none. */
export function interpretarPermiso(texto: string | null): PermisoSinConexion | null {
  if (!texto) return null
  let leido: Partial<PermisoSinConexion> | null
  try {
    leido = JSON.parse(texto)
  } catch {
    return null
  }
  if (leido?.v !== 1 || typeof leido.vence_en !== 'number') return null
  const { user_id, company_id, role } = leido
  if (typeof user_id !== 'string' || typeof company_id !== 'string' || typeof role !== 'string') return null
  return {
    v: 1,
    user_id,
    company_id,
    role,
    email: leido.email || null,
    perfil: { full_name: leido.perfil?.full_name || null },
    company: leido.company?.id === company_id ? leido.company : null,
    host: leido.host || null,
    branches: Array.isArray(leido.branches) ? leido.branches : null,
    sucursal_actual: leido.sucursal_actual || null,
    verificado_en: leido.verificado_en || 0,
    vence_en: leido.vence_en,
  }
}
