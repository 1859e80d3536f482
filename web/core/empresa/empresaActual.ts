import { localeReconocido, zonaReconocida } from '@/core/empresa/ajusteReconocido.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarFormatoDeImportes } from '@/ui/importe.ts'
import { dineroDe, type Pais, paisDe } from '../../../supabase/functions/_comun/paises.ts'

export const LOCALE_POR_OMISION = 'es-MX'
export const MONEDA_POR_OMISION = 'MXN'
export const ZONA_HORARIA_POR_OMISION = 'America/Mexico_City'
/** What the club is called where its restaurant has given it no name. */
export const CLUB_POR_OMISION = 'Club de lealtad'

let actual: Empresa | null = null

/**
 * For code that runs outside components. Setting it re-renders nothing: only the tenant provider calls it, on
 * every render, so that the store always equals what the page shows.
 */
export function fijarEmpresaActual(empresa: Empresa | null): void {
  actual = empresa
  fijarFormatoDeImportes(localeEmpresa(), monedaEmpresa(), dineroDe(monedaEmpresa()).decimales)
}

export function empresaActual(): Empresa | null {
  return actual
}

export function idEmpresaActual(): string | null {
  return actual?.id ?? null
}

export function nombreEmpresa(respaldo = ''): string {
  return actual?.name || respaldo
}

export function localeEmpresa(): string {
  return localeReconocido(actual?.locale) ?? LOCALE_POR_OMISION
}

export function monedaEmpresa(): string {
  return actual?.currency || MONEDA_POR_OMISION
}

/** The restaurant's own zone. Staff screens show dates in `zonaHorariaActiva`. */
export function zonaHorariaEmpresa(): string {
  return zonaReconocida(actual?.timezone) ?? ZONA_HORARIA_POR_OMISION
}

/** What holds where the restaurant is, until its owner says otherwise. */
export const paisEmpresa = (): Pais => paisDe(actual?.country)

/** An amount that something begins with: what buys the same in the restaurant's currency. */
export const comoEnMexico = (pesos: number): number => (pesos * dineroDe(monedaEmpresa()).redondo) / 100

export function tasaImpuesto(): number {
  const tasa = actual?.tax_rate
  return typeof tasa === 'number' && Number.isFinite(tasa) && tasa >= 0 ? tasa : paisEmpresa().tax_rate
}

/** What the tax in the prices is called. */
export function nombreImpuesto(): string {
  const { code, impuesto } = paisEmpresa()
  // Colombian franchises charge the general tax, which is higher.
  return code === 'CO' && tasaImpuesto() > 0.1 ? 'IVA' : impuesto
}

export function nombreClubLealtad(): string {
  return actual?.branding.loyalty_name?.trim() || CLUB_POR_OMISION
}
