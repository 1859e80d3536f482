/*
 * Works out all the colours of a theme that may be partial, null or wrongly filled. Style, mode
 * and each brand colour fall back separately, so one bad value leaves the others standing. Text
 * and legible variants are derived last, from the resolved colours.
 */
import { normalizarHex } from '@/core/tema/color.ts'
import { colorLegible, colorTextoSobre } from '@/core/tema/contraste.ts'
import { estiloSitio, type Superficies } from '@/core/tema/estilosSitio.ts'
import { COLORES_POR_OMISION, type ColoresMarca, type TemaSitio } from '@/core/tema/TemaSitio.ts'

/** `…Texto` is written on the colour; `…Legible` is the colour as text on the site's own backgrounds. */
interface Paleta extends ColoresMarca {
  superficies: Superficies
  primarioTexto: string
  primarioLegible: string
  secundarioTexto: string
  acentoTexto: string
  acentoLegible: string
}

export function paletaDeTema(tema: Partial<TemaSitio> | null | undefined): Paleta {
  // Only the exact `claro` gives light surfaces; `CLARO` or no mode gives the dark ones.
  const superficies = estiloSitio(tema?.id).superficies[tema?.modo === 'claro' ? 'claro' : 'oscuro']
  // The legible variants must reach their contrast on all three of these.
  const fondos = [superficies.fondo, superficies.fondoAlt, superficies.superficie]
  const color = (cual: keyof ColoresMarca) =>
    normalizarHex(tema?.colores?.[cual]) ?? COLORES_POR_OMISION[cual]
  const [primario, secundario, acento] = [color('primario'), color('secundario'), color('acento')]
  return {
    superficies,
    primario,
    primarioTexto: colorTextoSobre(primario),
    primarioLegible: colorLegible(primario, fondos),
    secundario,
    secundarioTexto: colorTextoSobre(secundario),
    acento,
    acentoTexto: colorTextoSobre(acento),
    acentoLegible: colorLegible(acento, fondos),
  }
}
