/*
 * Holds the catalogue of looks for a restaurant's site: fonts, heading treatment, corners, card
 * kind and surface colours for light and dark. The addresses of the web fonts are built once, when
 * the module loads. Ids arrive as unknown values from stored themes, so lookups go through
 * `estiloSitio`, which checks the id against the catalogue's own keys and answers with the modern
 * style for the rest. `paletaDeTema` takes the surfaces from there and `hojasDeTema` the font
 * stylesheet.
 */
import { hojaDeFuentes } from '@/core/tema/hojaDeFuentes.ts'

/**
 * The catalogue is a `Record` over this union, so an id added here does not compile until it has
 * an entry there.
 */
type IdEstiloSitio = 'elegante' | 'moderno' | 'casual' | 'urbano' | 'tradicional' | 'minimal'

/**
 * Colours of one mode of a style, written as hex because `paletaDeTema` measures their contrast
 * against the brand colours.
 */
export interface Superficies {
  /** Page background. */
  fondo: string
  /** Background of every other band. */
  fondoAlt: string
  /** Cards and panels. */
  superficie: string
  /**
   * Main text. The theme test wants a contrast of at least 4.5 between it and each of the three
   * backgrounds above.
   */
  tinta: string
  /**
   * Softer text, held to the same 4.5 on the same three backgrounds, so it cannot be faded freely.
   */
  tintaSuave: string
  /**
   * Not among the colours that the theme test holds to a contrast.
   */
  linea: string
}

interface EstiloSitio {
  /**
   * Repeats the entry's key. The types accept another valid id here, so the two must be kept equal
   * by hand.
   */
  id: IdEstiloSitio
  nombre: string
  /** The kinds of restaurant that it suits. */
  caracter: string
  /**
   * List for `font-family`: the web font first, then what the browser falls back on while it is
   * missing.
   */
  fuenteTitulos: string
  fuenteTexto: string
  /** Stylesheet of its web fonts; null when the client brings the fonts itself. */
  googleFonts: string | null
  /**
   * Has to be a weight that the requested font brings: Bebas Neue is asked for without weights and
   * stays at 400, while Fredoka's 600 lies within its requested 400 to 700.
   */
  pesoTitulos: number
  /**
   * In `em`, so the spacing grows with the heading: `-0.03em` is -1.2px at 40px.
   */
  trackingTitulos: string
  mayusculasTitulos: boolean
  /**
   * A plain factor; 1 for each style but `urbano`, which has 1.22.
   */
  escalaTitulos: number
  /**
   * May be a bare `0`. The theme test expects that as it stands in `--sitio-radio` but as `0rem`
   * in `--radius`, since `calc()` cannot add a number to a length.
   */
  radio: string
  /**
   * `999px` gives a pill, because the browser shrinks a radius that exceeds the box.
   */
  radioBoton: string
  /**
   * Shows up on the root element as `data-sitio-tarjeta`, so a new kind needs more than a new word
   * here.
   */
  tarjeta: 'linea' | 'elevada' | 'suave' | 'solida' | 'papel' | 'plana'
  /**
   * Both modes are required, so choosing one needs no fallback.
   */
  superficies: { claro: Superficies; oscuro: Superficies }
}

/** The looks that a restaurant's site can take, in the order in which they are offered. */
export const ESTILOS_SITIO: Readonly<Record<IdEstiloSitio, EstiloSitio>> = {
  elegante: {
    id: 'elegante',
    nombre: 'Elegante',
    caracter: 'Fine dining, bistró, vinos',
    fuenteTitulos: "'Playfair Display', Georgia, 'Times New Roman', serif",
    fuenteTexto: "'Inter', -apple-system, 'Segoe UI', sans-serif",
    googleFonts: hojaDeFuentes('Playfair+Display:ital,wght@0,400..800;1,400..600'),
    pesoTitulos: 600,
    trackingTitulos: '-0.01em',
    mayusculasTitulos: false,
    escalaTitulos: 1,
    radio: '0.125rem',
    radioBoton: '0.125rem',
    tarjeta: 'linea',
    superficies: {
      claro: {
        fondo: '#faf7f2',
        fondoAlt: '#f2ece3',
        superficie: '#ffffff',
        tinta: '#1c1917',
        tintaSuave: '#57534e',
        linea: '#e4dccf',
      },
      oscuro: {
        fondo: '#0f0d0b',
        fondoAlt: '#17140f',
        superficie: '#1c1814',
        tinta: '#f5efe6',
        tintaSuave: '#b5aa9a',
        linea: '#332c23',
      },
    },
  },
  moderno: {
    id: 'moderno',
    nombre: 'Moderno',
    caracter: 'Café de especialidad, fusión, healthy',
    fuenteTitulos: "'Sora', 'Inter', sans-serif",
    fuenteTexto: "'Inter', -apple-system, 'Segoe UI', sans-serif",
    googleFonts: null,
    pesoTitulos: 600,
    trackingTitulos: '-0.03em',
    mayusculasTitulos: false,
    escalaTitulos: 1,
    radio: '1rem',
    radioBoton: '999px',
    tarjeta: 'elevada',
    superficies: {
      claro: {
        fondo: '#ffffff',
        fondoAlt: '#f4f6f8',
        superficie: '#ffffff',
        tinta: '#0f172a',
        tintaSuave: '#475569',
        linea: '#e2e8f0',
      },
      oscuro: {
        fondo: '#0b0f17',
        fondoAlt: '#111827',
        superficie: '#151c2b',
        tinta: '#f1f5f9',
        tintaSuave: '#94a3b8',
        linea: '#243041',
      },
    },
  },
  casual: {
    id: 'casual',
    nombre: 'Casual',
    caracter: 'Familiar, postres, comida rápida amable',
    fuenteTitulos: "'Fredoka', 'Nunito', 'Trebuchet MS', sans-serif",
    fuenteTexto: "'Nunito', -apple-system, 'Segoe UI', sans-serif",
    googleFonts: hojaDeFuentes('Fredoka:wght@400..700', 'Nunito:wght@400..800'),
    pesoTitulos: 600,
    trackingTitulos: '0',
    mayusculasTitulos: false,
    escalaTitulos: 1,
    radio: '1.5rem',
    radioBoton: '999px',
    tarjeta: 'suave',
    superficies: {
      claro: {
        fondo: '#fffaf3',
        fondoAlt: '#fff1e0',
        superficie: '#ffffff',
        tinta: '#2b1d14',
        tintaSuave: '#6b5545',
        linea: '#f1e2cf',
      },
      oscuro: {
        fondo: '#1a1410',
        fondoAlt: '#221a14',
        superficie: '#2a2019',
        tinta: '#fff4e8',
        tintaSuave: '#c9b39f',
        linea: '#3d3025',
      },
    },
  },
  urbano: {
    id: 'urbano',
    nombre: 'Urbano',
    caracter: 'Hamburguesas, tacos, street food, bar',
    fuenteTitulos: "'Bebas Neue', 'Anton', Impact, sans-serif",
    fuenteTexto: "'Inter', -apple-system, 'Segoe UI', sans-serif",
    googleFonts: hojaDeFuentes('Bebas+Neue'),
    pesoTitulos: 400,
    trackingTitulos: '0.02em',
    mayusculasTitulos: true,
    escalaTitulos: 1.22,
    radio: '0',
    radioBoton: '0',
    tarjeta: 'solida',
    superficies: {
      claro: {
        fondo: '#f4f2ee',
        fondoAlt: '#e9e6df',
        superficie: '#ffffff',
        tinta: '#0a0a0a',
        tintaSuave: '#404040',
        linea: '#d3cfc6',
      },
      oscuro: {
        fondo: '#0a0a0a',
        fondoAlt: '#141414',
        superficie: '#1a1a1a',
        tinta: '#f5f5f0',
        tintaSuave: '#a3a3a3',
        linea: '#2e2e2e',
      },
    },
  },
  tradicional: {
    id: 'tradicional',
    nombre: 'Tradicional',
    caracter: 'Cocina mexicana tradicional, fonda, mariscos',
    fuenteTitulos: "'Lora', Georgia, serif",
    fuenteTexto: "'Source Sans 3', 'Source Sans Pro', -apple-system, sans-serif",
    googleFonts: hojaDeFuentes('Lora:ital,wght@0,400..700;1,400..600', 'Source+Sans+3:wght@400..700'),
    pesoTitulos: 600,
    trackingTitulos: '-0.005em',
    mayusculasTitulos: false,
    escalaTitulos: 1,
    radio: '0.5rem',
    radioBoton: '0.5rem',
    tarjeta: 'papel',
    superficies: {
      claro: {
        fondo: '#f8f1e4',
        fondoAlt: '#efe4d0',
        superficie: '#fffaf0',
        tinta: '#2a1a10',
        tintaSuave: '#6b5040',
        linea: '#dfccae',
      },
      oscuro: {
        fondo: '#1a120c',
        fondoAlt: '#22180f',
        superficie: '#2a1e14',
        tinta: '#f8eedd',
        tintaSuave: '#c4ad90',
        linea: '#433222',
      },
    },
  },
  minimal: {
    id: 'minimal',
    nombre: 'Minimal',
    caracter: 'Sushi, cafetería minimal, nórdico',
    fuenteTitulos: "'DM Sans', 'Inter', sans-serif",
    fuenteTexto: "'DM Sans', 'Inter', -apple-system, sans-serif",
    googleFonts: hojaDeFuentes('DM+Sans:ital,opsz,wght@0,9..40,300..700;1,9..40,400'),
    pesoTitulos: 500,
    trackingTitulos: '-0.035em',
    mayusculasTitulos: false,
    escalaTitulos: 1,
    radio: '0.375rem',
    radioBoton: '0.375rem',
    tarjeta: 'plana',
    superficies: {
      claro: {
        fondo: '#ffffff',
        fondoAlt: '#f6f6f5',
        superficie: '#ffffff',
        tinta: '#111111',
        tintaSuave: '#5f5f5f',
        linea: '#e8e8e8',
      },
      oscuro: {
        fondo: '#0c0c0c',
        fondoAlt: '#141414',
        superficie: '#161616',
        tinta: '#f2f2f2',
        tintaSuave: '#9a9a9a',
        linea: '#2a2a2a',
      },
    },
  },
}

/**
 * `Object.keys` is typed as plain strings, hence the cast; it follows the order in which the
 * entries are written.
 */
export const IDS_ESTILOS_SITIO = Object.keys(ESTILOS_SITIO) as IdEstiloSitio[]

export function esEstiloSitio(valor: unknown): valor is IdEstiloSitio {
  // Compared with the listed keys instead of using `in`, which would also accept inherited names
  // such as `toString`. Case counts: `Moderno` is no id.
  return IDS_ESTILOS_SITIO.some((id) => id === valor)
}

/**
 * Takes any value and always finds a style, so callers can pass a missing or outdated id as it is.
 */
export function estiloSitio(id: unknown): EstiloSitio {
  return ESTILOS_SITIO[esEstiloSitio(id) ? id : 'moderno']
}
