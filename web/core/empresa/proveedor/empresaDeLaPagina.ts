import type { Empresa } from '@/core/empresa/Empresa.ts'
import type { EmpresaDelHost } from '@/core/empresa/proveedor/resolverEmpresaPorHost.ts'
import type { ResumenSesion } from '@/core/sesion/EstadoSesion.ts'

/** The record of the restaurant that the signed-in person belongs to, as last read. */
export interface EmpresaPropia {
  readonly companyId: string
  readonly empresa: Empresa | null
}

/** All that decides whose page this is. */
interface Pagina {
  readonly ruta: string
  readonly sesion: ResumenSesion
  readonly host: EmpresaDelHost
  readonly propia: EmpresaPropia | null
}

/**
 * The restaurant that the page shows: the host's, but under `/pos` the person's own. Once the id of the person's
 * restaurant is known, no other restaurant may stand in for it there.
 */
export function empresaDeLaPagina({ ruta, sesion, host, propia }: Pagina): Empresa | null {
  const delHost = host.estado === 'encontrada' ? host.empresa : null
  const suya = propia && propia.companyId === sesion.companyId ? propia.empresa : null
  if (!enPos(ruta)) return delHost ?? suya
  return suya ?? (sesion.companyId === null || sesion.companyId === delHost?.id ? delHost : null)
}

/** Whether nobody knows yet to which restaurant the signed-in person belongs. */
export function esperaALaPersona({ sesion, propia }: Pagina): boolean {
  if (!sesion.user) return false
  return sesion.roleLoading || (sesion.companyId !== null && sesion.companyId !== propia?.companyId)
}

type Vista = 'sinConexionLarga' | 'cargando' | 'elegir' | 'noEncontrado' | 'sinRespuesta' | 'rutas'

/** What stands in place of the routes while there is no restaurant to show. */
export function vistaDeLaPagina(pagina: Pagina, cargando: boolean, enApp: boolean): Vista {
  const { ruta, sesion, host } = pagina
  if (sesion.permisoVencido && enPos(ruta)) return 'sinConexionLarga'
  // Signing in and choosing a new password work without a restaurant.
  if (/^\/(pos\/?$|restablecer(\/|$))/.test(ruta)) return 'rutas'
  if (cargando) return 'cargando'
  if (enPos(ruta) || empresaDeLaPagina(pagina)) return 'rutas'
  if (host.estado === 'sinRespuesta') return 'sinRespuesta'
  return enApp ? 'elegir' : 'noEncontrado'
}

export function enPos(ruta: string): boolean {
  return /^\/pos(\/|$)/.test(ruta)
}
