/*
 * Copies each group with just the items that the role and any required address allow, then drops
 * empty groups, so no heading stands without links.
 */
import { GRUPOS_NAV_POS, type GrupoNavPos } from '@/core/marco/navegacion/gruposNavPos.ts'

/** The navigation that a role sees; without a role, none. */
export function menuPorRol(role: string | null | undefined, email?: string | null): GrupoNavPos[] {
  const correo = email?.toLowerCase()
  return GRUPOS_NAV_POS.map((grupo) => ({
    ...grupo,
    items: grupo.items.filter(
      ({ roles, soloCorreo }) =>
        roles.some((candidato) => candidato === role) && (!soloCorreo || soloCorreo === correo),
    ),
  })).filter(({ items }) => items.length > 0)
}
