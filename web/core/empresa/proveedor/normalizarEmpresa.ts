/*
 * Turns an untyped backend row into a complete `Empresa`, filling gaps with the Mexican defaults.
 * Only a missing id or slug makes it give up.
 */
import type { Empresa, OfertaDelSitio } from '@/core/empresa/Empresa.ts'
import {
  LOCALE_POR_OMISION,
  MONEDA_POR_OMISION,
  ZONA_HORARIA_POR_OMISION,
} from '@/core/empresa/empresaActual.ts'

/** The restaurant out of a row of `companies` or the answer of `resolve_company`; null when it names none. */
export function normalizarEmpresa(fila: unknown): Empresa | null {
  if (!esObjeto(fila) || !fila.id || !fila.slug) return null
  const slug = String(fila.slug)
  // A null tax rate stays null, so that `tasaImpuesto` can apply the country's; a zero is kept as
  // zero.
  return {
    id: String(fila.id),
    slug,
    name: texto(fila.name, slug),
    status: texto(fila.status, 'active'),
    timezone: texto(fila.timezone, ZONA_HORARIA_POR_OMISION),
    currency: texto(fila.currency, MONEDA_POR_OMISION),
    locale: texto(fila.locale, LOCALE_POR_OMISION),
    country: texto(fila.country, 'MX'),
    tax_rate: fila.tax_rate == null ? null : Number(fila.tax_rate),
    branding: esObjeto(fila.branding) ? fila.branding : {},
    contact: esObjeto(fila.contact) ? fila.contact : {},
    ofrece: esObjeto(fila.ofrece) ? (fila.ofrece as unknown as OfertaDelSitio) : null,
    public_integrations: esObjeto(fila.public_integrations) ? fila.public_integrations : null,
  }
}

function esObjeto(valor: unknown): valor is Record<string, unknown> {
  return typeof valor === 'object' && valor !== null
}

/**
 * An empty string counts as missing too: a blank name with the slug `taqueria` becomes `taqueria`.
 */
function texto(valor: unknown, omision: string): string {
  return valor ? String(valor) : omision
}
