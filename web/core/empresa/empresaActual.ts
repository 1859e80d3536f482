import { localeReconocido, zonaReconocida } from '@/core/empresa/ajusteReconocido.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarFormatoDeImportes } from '@/ui/importe.ts'
import { dineroDe } from '../../../supabase/functions/_comun/paises.ts'

export const LOCALE_POR_OMISION = 'es-MX'
export const MONEDA_POR_OMISION = 'MXN'
export const ZONA_HORARIA_POR_OMISION = 'America/Mexico_City'
const TASA_POR_OMISION = 0.16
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

export function tasaImpuesto(): number {
  const tasa = actual?.tax_rate
  return typeof tasa === 'number' && Number.isFinite(tasa) && tasa >= 0 ? tasa : TASA_POR_OMISION
}

export function nombreClubLealtad(): string {
  return actual?.branding.loyalty_name?.trim() || CLUB_POR_OMISION
}
