import type { Empresa } from '@/core/empresa/Empresa.ts'
import { REDES_SOCIALES as REDES, type RedSocial } from '@/core/enlaces/redesSociales.ts'
import { validarRedSocial } from '@/core/enlaces/validarRedSocial.ts'
import { escribirNumero, leerNumero } from '@/ui/leerNumero.ts'
import { PAISES, type Pais } from '../../../supabase/functions/_comun/paises.ts'

export const COLOR_PRINCIPAL_POR_OMISION = '#4f46e5'
export const COLOR_SECUNDARIO_POR_OMISION = '#1e293b'

export const CLAVES_BRANDING = [
  'logo_url',
  'logo_light_url',
  'ticket_logo_url',
  'favicon_url',
  'primary_color',
  'secondary_color',
  'ticket_footer',
  'loyalty_name',
  'tagline',
] as const
export const CLAVES_CONTACTO = [
  'whatsapp',
  'phone',
  'email',
  'city',
  'address',
  'instagram',
  'facebook',
  'tiktok',
  'website',
] as const
const CLAVES_BRANDING_REDUCIDO = ['logo_url', 'primary_color', 'secondary_color'] as const
const CLAVES_CONTACTO_REDUCIDO = ['whatsapp', 'city'] as const
export const REDES_SOCIALES = ['instagram', 'facebook', 'tiktok'] as const

/** The short form asks only for what a restaurant cannot open without. */
export type VarianteMarca = 'completo' | 'reducido'

export type CampoMarca =
  | 'name'
  | (typeof CLAVES_BRANDING)[number]
  | (typeof CLAVES_CONTACTO)[number]
  | 'timezone'
  | 'currency'
  | 'locale'
  | 'country'
  | 'tax_pct'

/** The restaurant's profile as its form holds it: all of it is text. */
export type PerfilMarca = Readonly<Record<CampoMarca, string>>

export function perfilMarcaDesdeEmpresa(empresa: Empresa | null): PerfilMarca {
  const tasa = empresa?.tax_rate ?? null
  return {
    name: empresa?.name ?? '',
    ...tomar(CLAVES_BRANDING, (clave) => empresa?.branding[clave] ?? ''),
    ...tomar(CLAVES_CONTACTO, (clave) => empresa?.contact[clave] ?? ''),
    timezone: empresa?.timezone ?? '',
    currency: empresa?.currency ?? '',
    locale: empresa?.locale ?? '',
    country: empresa?.country ?? '',
    tax_pct: tasa === null ? '' : escribirTasa(tasa),
  }
}

/**
 * The profile in another country. What still is as in the one before follows: a clock, a currency or a tax of elsewhere would
 * go unnoticed into every ticket.
 */
export function enOtroPais(perfil: PerfilMarca, antes: string, country: string): PerfilMarca {
  const [de, a] = [antes, country].map((code) => PAISES.find((pais) => pais.code === code))
  if (!de || !a) return { ...perfil, country }
  const deAlla = (pais: Pais) => ({
    currency: pais.currency,
    locale: `es-${pais.code}`,
    tax_pct: escribirTasa(pais.tax_rate),
  })
  const [suyo, nuevo] = [deAlla(de), deAlla(a)]
  const sigue = (clave: keyof typeof suyo) => (perfil[clave] === suyo[clave] ? nuevo[clave] : perfil[clave])
  return {
    ...perfil,
    country,
    timezone: de.zonas.includes(perfil.timezone) ? a.zonas[0] : perfil.timezone,
    currency: sigue('currency'),
    locale: sigue('locale'),
    tax_pct: sigue('tax_pct'),
  }
}

const escribirTasa = (tasa: number): string => escribirNumero(Number((tasa * 100).toFixed(3)))

/**
 * What was changed since the form read `guardado`, as the backend takes it: what is empty is null there, and what is left
 * out stays. Somebody else may have changed the rest while the form stood open.
 */
export function cambiosDeMarca(perfil: PerfilMarca, guardado: PerfilMarca, variante: VarianteMarca) {
  const completo = variante === 'completo'
  const cambio = (clave: CampoMarca) => perfil[clave] !== guardado[clave]
  const valor = (clave: CampoMarca) => perfil[clave].trim() || null
  return {
    ...(cambio('name') && { p_name: perfil.name.trim() }),
    p_branding: tomar((completo ? CLAVES_BRANDING : CLAVES_BRANDING_REDUCIDO).filter(cambio), valor),
    p_contact: tomar((completo ? CLAVES_CONTACTO : CLAVES_CONTACTO_REDUCIDO).filter(cambio), (clave) =>
      esRed(clave) ? validarRedSocial(clave, perfil[clave]).valor : valor(clave),
    ),
    ...(cambio('timezone') && { p_timezone: valor('timezone') }),
    ...(cambio('currency') && { p_currency: valor('currency') }),
    ...(cambio('locale') && { p_locale: valor('locale') }),
    ...(cambio('country') && { p_country: valor('country') }),
    ...(completo &&
      cambio('tax_pct') && { p_tax_rate: valor('tax_pct') ? leerNumero(perfil.tax_pct) / 100 : null }),
  }
}

const esRed = (clave: string): clave is RedSocial => clave in REDES

function tomar<Clave extends string, Valor>(
  claves: readonly Clave[],
  valor: (clave: Clave) => Valor,
): Record<Clave, Valor> {
  return Object.fromEntries(claves.map((clave) => [clave, valor(clave)])) as Record<Clave, Valor>
}
