/*
 * Covers the path from a colour's hex form to the finished variables of a theme: conversion,
 * contrast, the catalogues, the validity check and the variables themselves. Many cases feed in
 * wrong values, because themes come from stored data and each bad field is expected to fall back
 * without an error.
 */
import { describe, expect, test } from 'vitest'
import { hexAHsl, hexARgb, hslARgb, mezclarColores, rgbAHex, rgbAHsl } from '@/core/tema/color.ts'
import { colorLegible, colorTextoSobre, contraste } from '@/core/tema/contraste.ts'
import { ESTILOS_SITIO, estiloSitio, IDS_ESTILOS_SITIO } from '@/core/tema/estilosSitio.ts'
import { esFuenteSitio } from '@/core/tema/fuentesSitio.ts'
import { paletaDeTema } from '@/core/tema/paletaDeTema.ts'
import { esTemaValido, type TemaSitio } from '@/core/tema/TemaSitio.ts'
import { variablesDeTema } from '@/core/tema/variablesDeTema.ts'

describe('colours', () => {
  // Spaces around the colour, a missing `#` and the short form are accepted; a wrong length, a
  // letter beyond f or a value that is not text gives null.
  test.each([
    ['#c2410c', '17 88% 40%'],
    ['  C2410C ', '17 88% 40%'],
    ['#1f2937', '215 28% 17%'],
    ['#f59e0b', '38 92% 50%'],
    ['#fff', '0 0% 100%'],
    ['#c2410', null],
    ['#c2410g', null],
    ['', null],
    [null, null],
    [42, null],
  ])('%j is the triplet %j', (hex, terna) => {
    expect(hexAHsl(hex)).toBe(terna)
  })

  test('a colour survives the way to its hue and back', () => {
    for (const hex of ['#c2410c', '#0a7d5e', '#4f6bdc', '#d61f8f', '#808080', '#ffffff']) {
      const rgb = hexARgb(hex)
      // A null `rgb` would fail here as well, as it is not equal to the hex.
      expect(rgb && rgbAHex(hslARgb(rgbAHsl(rgb)))).toBe(hex)
    }
  })

  test('mixing goes from the first to the second', () => {
    // A tenth of 255 is 25.5, rounded up to 26, which is `1a`.
    expect(mezclarColores('#000000', '#ffffff', 0.1)).toBe('#1a1a1a')
    // The second colour cannot be read, so the first stays, written with six lower-case digits.
    expect(mezclarColores('#ABC', 'rojo', 0.5)).toBe('#aabbcc')
  })

  test('text on a colour takes the side with more contrast', () => {
    expect(colorTextoSobre('#1f2937')).toBe('#ffffff')
    // White reaches a contrast of about 2.1 on this amber, `#111111` about 8.8.
    expect(colorTextoSobre('#f59e0b')).toBe('#111111')
  })
})

describe('a legible colour', () => {
  const { claro, oscuro } = estiloSitio('moderno').superficies
  const fondos = ({ fondo, fondoAlt, superficie }: typeof claro) => [fondo, fondoAlt, superficie]

  const tonoYLuz = (hex: string) => {
    const { h, l } = rgbAHsl(hexARgb(hex) ?? { r: 0, g: 0, b: 0 })
    return [h, l] as const
  }

  test.each([
    ['a light yellow darkens on light surfaces', '#fde047', fondos(claro), -1],
    ['a navy blue lightens on dark surfaces', '#172554', fondos(oscuro), 1],
  ])('%s and keeps its hue', (_caso, color, sobre, sentido) => {
    const legible = colorLegible(color, sobre)
    for (const fondo of sobre) expect(contraste(legible, fondo)).toBeGreaterThanOrEqual(4.5)
    const [tono, luz] = tonoYLuz(color)
    const [tonoLegible, luzLegible] = tonoYLuz(legible)
    // Hex holds whole channel values, so the hue moves slightly when the new colour is rounded;
    // hence a margin of two degrees.
    expect(Math.abs(tonoLegible - tono)).toBeLessThan(2)
    // The sign is -1 for a darker result and 1 for a lighter one.
    expect(Math.sign(luzLegible - luz)).toBe(sentido)
  })

  test('one that is legible already stays as it is', () => {
    expect(colorLegible('#1F2937', fondos(claro))).toBe('#1f2937')
    // With no backgrounds the condition holds at once, and the colour returns before a mean over
    // zero entries is taken.
    expect(colorLegible('#fde047', [])).toBe('#fde047')
  })

  test('against light and dark at once the extreme has to do', () => {
    // The mean luminance of white and black is 0.5, above 0.18, so the search goes towards black.
    // No colour reaches 7 on both, since about 4.58 is the best possible, and the search ends at
    // its extreme.
    expect(colorLegible('#808080', ['#ffffff', '#000000'], 7)).toBe('#000000')
  })
})

describe('catalogues', () => {
  test('an unknown style is the modern one; a font is known by its id alone', () => {
    for (const id of ['', null, 'Moderno', 'toString']) expect(estiloSitio(id).id).toBe('moderno')
    expect([esFuenteSitio('inter'), esFuenteSitio('Inter')]).toEqual([true, false])
  })

  test('a style names all its web fonts in one address', () => {
    expect(ESTILOS_SITIO.moderno.googleFonts).toBeNull()
    // Only the end is matched, because the service's address can be set through the environment.
    expect(ESTILOS_SITIO.casual.googleFonts).toMatch(
      /css2\?family=Fredoka:wght@400..700&family=Nunito:wght@400..800&display=swap$/,
    )
  })

  test.each([
    [{ id: 'urbano', colores: {} }, true],
    [{ id: 7, colores: {} }, false],
    [{ id: 'urbano' }, false],
    [{ id: 'urbano', colores: null }, false],
    [null, false],
  ])('%j counts as a theme: %s', (valor, cuenta) => {
    expect(esTemaValido(valor)).toBe(cuenta)
  })
})

describe('the variables of a theme', () => {
  // Of two pairs with the same name this keeps the last, so the count further down is taken from
  // the list itself.
  const de = (tema: Partial<TemaSitio> | null) => Object.fromEntries(variablesDeTema(tema))

  test('text can be read on every background, in every style and mode', () => {
    for (const id of IDS_ESTILOS_SITIO) {
      for (const modo of ['claro', 'oscuro']) {
        // Without `colores` the default brand colours are the ones tested.
        const { superficies, primarioLegible, acentoLegible } = paletaDeTema({ id, modo })
        for (const fondo of [superficies.fondo, superficies.fondoAlt, superficies.superficie]) {
          for (const texto of [superficies.tinta, superficies.tintaSuave, primarioLegible, acentoLegible]) {
            expect(contraste(texto, fondo), `${id} ${modo}: ${texto} on ${fondo}`).toBeGreaterThanOrEqual(4.5)
          }
        }
      }
    }
  })

  test('without a theme the site is modern, dark and in the platform colours', () => {
    expect(variablesDeTema(null)).toHaveLength(50)
    // The line colour has the triplet of that style's dark ink, `#f1f5f9`.
    expect(de(null)).toMatchObject({
      '--sitio-primario': '17 88% 40%',
      '--background': hexAHsl('#0b0f17'),
      '--zen-linea': 'hsl(210 40% 96% / 0.14)',
      'color-scheme': 'dark',
    })
    // `CLARO` is not the light mode and `rojo` is no hex colour, so both fall back.
    expect(de({ id: 'moderno', modo: 'CLARO', colores: { primario: 'rojo' } })).toEqual(de(null))
  })

  test('a chosen font replaces its own half of the style', () => {
    // `Inter` is a name, not an id, so the headings keep the style's font; `caveat` is an id and
    // replaces the text font.
    const variables = de({ id: 'urbano', modo: 'claro', tipografia: { titulos: 'Inter', texto: 'caveat' } })
    expect(variables).toMatchObject({
      '--font-sans': "'Caveat', cursive",
      '--font-display': "'Bebas Neue', 'Anton', Impact, sans-serif",
      '--sitio-radio': '0',
      '--radius': '0rem',
      'color-scheme': 'light',
    })
  })
})
