/*
 * Checks a brand profile field by field and gives back one message for the first that fails, or
 * null when all pass. The order of the checks is therefore the order in which a person gets to
 * read the faults. Name, colours, pictures, website, mail, phones and time zone are checked for
 * both variants; social networks, tax, currency, language and country only for the complete one.
 */
import { type PerfilMarca, REDES_SOCIALES, type VarianteMarca } from '@/admin/marca/PerfilMarca.ts'
import { zonaReconocida } from '@/core/empresa/ajusteReconocido.ts'
import { validarRedSocial } from '@/core/enlaces/validarRedSocial.ts'
import { esColor } from '@/ui/EntradaColor.tsx'
import { leerNumero } from '@/ui/leerNumero.ts'

const DIRECCION_WEB = /^https?:\/\/\S+$/i
/** Pictures that were uploaded here are stored as paths of the backend. */
const IMAGEN_GUARDADA = /^\/storage\/v1\/object\/public\/\S+$/
const CORREO = /^[^\s@]+@[^\s@]+\.[^\s@]+$/
/**
 * Spaces, brackets and hyphens count towards the 7 to 25: "+52 55 1234 5678" has 15 after the
 * plus.
 */
const TELEFONO = /^\+?[\d\s()-]{7,25}$/

/** The first thing that is wrong with the profile, in the words that the person reads. */
export function validarMarca(perfil: PerfilMarca, variante: VarianteMarca): string | null {
  const completo = variante === 'completo'
  // An empty field counts as not filled in and passes; a lone space is not empty and gets tested.
  const falla = (valor: string, bien: (valor: string) => boolean) => valor !== '' && !bien(valor)
  const { website, email, currency, locale, country, timezone, tax_pct } = perfil

  // The one field tested without `falla`, so it cannot be left empty. Spaces around it do not
  // count: " A " has length 1 and is refused.
  if (perfil.name.trim().length < 2) return 'Escribe el nombre del restaurante'
  if ([perfil.primary_color, perfil.secondary_color].some((color) => falla(color, esColor))) {
    return 'Los colores deben ser hexadecimales, por ejemplo #e11d48'
  }
  const imagenes = [perfil.logo_url, perfil.logo_light_url, perfil.ticket_logo_url, perfil.favicon_url]
  const esImagen = (url: string) => DIRECCION_WEB.test(url) || IMAGEN_GUARDADA.test(url)
  if (imagenes.some((url) => falla(url, esImagen)) || falla(website, (url) => DIRECCION_WEB.test(url))) {
    return 'Las direcciones web deben empezar con https://'
  }
  for (const red of completo ? REDES_SOCIALES : []) {
    const veredicto = validarRedSocial(red, perfil[red])
    if (!veredicto.ok) return veredicto.error
  }
  if (falla(email, (correo) => CORREO.test(correo))) return 'El correo no es válido'
  if ([perfil.whatsapp, perfil.phone].some((telefono) => falla(telefono, (uno) => TELEFONO.test(uno)))) {
    return 'Los teléfonos solo llevan números, espacios y +'
  }
  // Every date of the restaurant is worked out in this zone, and an unknown one would break them all.
  if (falla(timezone, (zona) => zonaReconocida(zona.trim()) !== null)) {
    return 'No conocemos esa zona horaria. Elige una de la lista, por ejemplo America/Mexico_City'
  }
  if (!completo) return null
  // Both ends are allowed. NaN fails both comparisons, so it is refused as well.
  if (falla(tax_pct, (tasa) => leerNumero(tasa) >= 0 && leerNumero(tasa) <= 100)) {
    return 'El impuesto va de 0 a 100 %'
  }
  if (falla(currency, (moneda) => /^[A-Z]{3}$/.test(moneda))) {
    return 'La moneda es un código de 3 letras (MXN, USD, COP…)'
  }
  // "es" and "es-MX" pass; "es-mx" does not.
  if (falla(locale, (idioma) => /^[a-z]{2,3}(-[A-Z]{2})?$/.test(idioma))) return 'El idioma es como es-MX'
  if (falla(country, (pais) => /^[A-Z]{2}$/.test(pais))) return 'El país es un código de 2 letras (MX, CO…)'
  return null
}
