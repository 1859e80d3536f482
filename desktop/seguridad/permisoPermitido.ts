import { mismoOrigen } from './mismoOrigen.ts'

/** What the point of sale uses: copying, the place where somebody clocks in, full screen, a kitchen screen kept on. */
export const PERMISOS_POS: ReadonlySet<string> = new Set([
  'clipboard-sanitized-write',
  'geolocation',
  'fullscreen',
  'screen-wake-lock',
  'wake-lock',
])

export function permisoPermitido(permiso: string, solicitante: string, origen: string | null): boolean {
  return PERMISOS_POS.has(permiso) && mismoOrigen(solicitante, origen)
}
