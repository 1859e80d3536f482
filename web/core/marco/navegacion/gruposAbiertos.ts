import type { GrupoNavPos } from '@/core/marco/navegacion/gruposNavPos.ts'

/** What the person opened (true) and closed (false), by the group's label. */
export type GruposGuardados = Readonly<Record<string, boolean>>

/** A short list is easier to read whole than to fold. */
const MINIMO_PARA_PLEGAR = 10

export function sePliegan(grupos: readonly GrupoNavPos[]): boolean {
  return grupos.reduce((suma, { items }) => suma + items.length, 0) > MINIMO_PARA_PLEGAR
}

interface Situacion {
  readonly ruta: string
  readonly plegables: boolean
  readonly guardados: GruposGuardados
  /** The tour points at any link, so it needs them all. */
  readonly recorridoAbierto: boolean
  /** Nothing starts closed: opening a group first would cost a phone a third tap. */
  readonly enTelefono: boolean
}

export function estaAbierto(grupo: GrupoNavPos, situacion: Situacion): boolean {
  if (situacion.recorridoAbierto || !situacion.plegables || grupo.label === '') return true
  if (grupo.items.some(({ path }) => path === situacion.ruta)) return true
  return situacion.guardados[grupo.label] ?? (situacion.enTelefono || !grupo.cerradoPorDefecto)
}
