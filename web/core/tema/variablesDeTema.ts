/*
 * Turns a theme, be it whole, partial or absent, into a flat list of CSS property and value pairs.
 * The style found by the theme's id gives fonts, weights and radii, the palette gives the colours,
 * and a few more colours are derived here by mixing and by contrast. Colours are passed around as
 * the palette gives them, and only become bare HSL channels as they are written into the list.
 * Nothing is set on an element here: the caller applies the pairs.
 */
import { hexAHsl, mezclarColores } from '@/core/tema/color.ts'
import { colorLegible, colorTextoSobre } from '@/core/tema/contraste.ts'
import { estiloSitio } from '@/core/tema/estilosSitio.ts'
import { esFuenteSitio, FUENTES_SITIO } from '@/core/tema/fuentesSitio.ts'
import { paletaDeTema } from '@/core/tema/paletaDeTema.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'

/**
 * Name first and value second, the order in which `style.setProperty` takes them.
 */
type Variable = readonly [propiedad: string, valor: string]

/**
 * A theme as CSS properties: the site's own (`--sitio-…`), and the tokens of the whole client, so that the shared
 * components take the site's look without knowing of sites.
 */
export function variablesDeTema(tema: Partial<TemaSitio> | null | undefined): Variable[] {
  const estilo = estiloSitio(tema?.id)
  const paleta = paletaDeTema(tema)
  const { fondo, fondoAlt, superficie, tinta, tintaSuave, linea } = paleta.superficies
  const { primario, primarioTexto, primarioLegible } = paleta
  // Anything but an explicit `claro` counts as dark, so a theme without a mode, or no theme at
  // all, gets `color-scheme: dark`. The surfaces come from `paletaDeTema`, so a default changed
  // here alone would not change them.
  const oscuro = tema?.modo !== 'claro'
  // The fill of `--accent`, mixed with a weight of 0.16 on dark and 0.1 on light. The text on it
  // is worked out against this mix, not against the plain background, because the mix is what lies
  // behind it.
  const realce = mezclarColores(fondo, primario, oscuro ? 0.16 : 0.1)
  const titulos = familia(tema?.tipografia?.titulos, estilo.fuenteTitulos)
  const texto = familia(tema?.tipografia?.texto, estilo.fuenteTexto)

  // The same properties are listed whatever the theme holds, so one theme leaves no gap where
  // another had a value. Colours are bare channels, to be wrapped in `hsl()` where they are used;
  // `--zen-linea` is a finished colour with its opacity and must not be wrapped again.
  return [
    ['--sitio-fuente-titulos', titulos],
    ['--sitio-fuente-texto', texto],
    ['--sitio-peso-titulos', String(estilo.pesoTitulos)],
    ['--sitio-tracking-titulos', estilo.trackingTitulos],
    ['--sitio-mayusculas-titulos', estilo.mayusculasTitulos ? 'uppercase' : 'none'],
    ['--sitio-escala-titulos', String(estilo.escalaTitulos)],
    ['--sitio-radio', estilo.radio],
    ['--sitio-radio-boton', estilo.radioBoton],
    ['--sitio-primario', hslDeVariable(primario)],
    ['--sitio-primario-texto', hslDeVariable(primarioTexto)],
    ['--sitio-primario-legible', hslDeVariable(primarioLegible)],
    ['--sitio-secundario', hslDeVariable(paleta.secundario)],
    ['--sitio-secundario-texto', hslDeVariable(paleta.secundarioTexto)],
    ['--sitio-acento', hslDeVariable(paleta.acento)],
    ['--sitio-acento-texto', hslDeVariable(paleta.acentoTexto)],
    ['--sitio-acento-legible', hslDeVariable(paleta.acentoLegible)],
    ['--sitio-fondo', hslDeVariable(fondo)],
    ['--sitio-fondo-alt', hslDeVariable(fondoAlt)],
    ['--sitio-superficie', hslDeVariable(superficie)],
    ['--sitio-tinta', hslDeVariable(tinta)],
    ['--sitio-tinta-suave', hslDeVariable(tintaSuave)],
    ['--sitio-linea', hslDeVariable(linea)],
    ['--background', hslDeVariable(fondo)],
    ['--foreground', hslDeVariable(tinta)],
    ['--card', hslDeVariable(superficie)],
    ['--card-foreground', hslDeVariable(tinta)],
    ['--popover', hslDeVariable(superficie)],
    ['--popover-foreground', hslDeVariable(tinta)],
    ['--muted', hslDeVariable(fondoAlt)],
    ['--muted-foreground', hslDeVariable(tintaSuave)],
    ['--secondary', hslDeVariable(fondoAlt)],
    ['--secondary-foreground', hslDeVariable(tinta)],
    ['--accent', hslDeVariable(realce)],
    ['--accent-foreground', hslDeVariable(colorLegible(primario, realce))],
    ['--border', hslDeVariable(linea)],
    ['--input', hslDeVariable(linea)],
    ['--primary', hslDeVariable(primarioLegible)],
    // Buttons are filled with the plain primary colour, and this is what is written on them.
    ['--primary-foreground', hslDeVariable(primarioTexto)],
    ['--ring', hslDeVariable(primarioLegible)],
    ['--brand', hslDeVariable(primarioLegible)],
    ['--brand-foreground', hslDeVariable(colorTextoSobre(primarioLegible))],
    ['--zen-bermellon-fondo', hslDeVariable(primario)],
    ['--zen-linea', `hsl(${hslDeVariable(tinta)} / 0.14)`],
    // Stylesheets calculate with this one, and `calc` takes no 0 without a unit.
    ['--radius', estilo.radio === '0' ? '0rem' : estilo.radio],
    ['--font-zen-serif', titulos],
    ['--font-zen-sans', texto],
    ['--font-display', titulos],
    ['--font-impact', titulos],
    ['--font-sans', texto],
    ['color-scheme', oscuro ? 'dark' : 'light'],
  ]
}

/**
 * Gives the channels without `hsl()` around them, so that a stylesheet can add an opacity. A
 * colour that `hexAHsl` gives no result for becomes black, which keeps the declarations that use
 * the variable valid.
 */
export function hslDeVariable(color: string): string {
  return hexAHsl(color) ?? '0 0% 0%'
}

/**
 * The check must come before the lookup: an id that is not in the catalogue would fail at
 * `.familia`. `propia` is returned as it is, so it has to be a CSS font family already, not an id.
 */
function familia(id: unknown, propia: string): string {
  return esFuenteSitio(id) ? FUENTES_SITIO[id].familia : propia
}
