import { enAppNativa } from '@/core/direccion/enAppNativa.ts'
import { tenantDePrueba } from '@/core/direccion/tenantDePrueba.ts'
import { leerTenantNativo } from '@/core/direccion/tenantNativo.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { esTemaValido, type TemaSitio } from '@/core/tema/TemaSitio.ts'
import { ponerTemaEnDocumento } from '@/core/tema/temasDelDocumento.ts'
import { variablesDeTema } from '@/core/tema/variablesDeTema.ts'

declare global {
  interface Window {
    /** A theme that the page which hosts the client hands over. */
    __TAVRIX_TEMA__?: unknown
  }
}

/** Everything that is not the restaurant's public site. */
export const FUERA_DEL_SITIO = /^\/(pos|registro|restablecer|plataforma)(\/|$)/

let quitar: (() => void) | null = null

/**
 * Dresses the page as the site was dressed at the last visit, before anything is drawn, so that a restaurant's
 * site never flashes in other colours.
 */
export function aplicarTemaDeArranque(): void {
  if (typeof window === 'undefined' || quitar || FUERA_DEL_SITIO.test(window.location.pathname)) return
  // `index.html` set this for the first paint. Left there under the theme, it would show again when the theme goes.
  document.documentElement.style.removeProperty('--background')
  const tema = esTemaValido(window.__TAVRIX_TEMA__) ? window.__TAVRIX_TEMA__ : leerGuardado()
  if (tema) quitar = ponerTemaEnDocumento(JSON.stringify(tema), 'debajo')
}

/** The site's real theme is known: it is kept for the next visit, and the one of the last visit goes. */
export function soltarTemaDeArranque(tema: TemaSitio | null | undefined): void {
  const fondo = tema && new Map(variablesDeTema(tema)).get('--background')
  recordar(claveActual(), tema ? JSON.stringify(tema) : null)
  recordar(`tavrix-fondo-sitio:${window.location.host}`, fondo || null)
  quitar?.()
  quitar = null
}

export function claveTemaArranque(host: string, tenant: string | null): string {
  return `tavrix-tema-sitio:${host}${tenant ? `:${tenant}` : ''}`
}

function claveActual(): string {
  return claveTemaArranque(window.location.host, enAppNativa() ? leerTenantNativo() : tenantDePrueba())
}

function leerGuardado(): TemaSitio | null {
  const tema = recordadoJson(claveActual())
  return esTemaValido(tema) ? tema : null
}
