import type { GruposGuardados } from '@/core/marco/navegacion/gruposAbiertos.ts'

const CLAVE = 'pos-nav-grupos'

export function leerGruposGuardados(): GruposGuardados {
  try {
    const guardado: unknown = JSON.parse(localStorage.getItem(CLAVE) ?? '{}')
    return Object.fromEntries(
      Object.entries(guardado ?? {}).filter(([, abierto]) => typeof abierto === 'boolean'),
    )
  } catch {
    return {}
  }
}

export function guardarGrupos(grupos: GruposGuardados): void {
  try {
    localStorage.setItem(CLAVE, JSON.stringify(grupos))
  } catch {
    // The change holds until the page is loaded again.
  }
}
