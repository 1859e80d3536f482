/**
 * Holds the catalogue of fonts that a site may choose, together with the check that tells its ids
 * from other values. The ids are the catalogue's keys: `satisfies` tests each entry against this
 * shape, while `as const` keeps the literal values, and the id type is read from the result.
 * `hojasDeTema` filters a theme's chosen fonts through the check and looks up only those that
 * pass, because an unknown id has no entry to read.
 */
interface FuenteSitio {
  /**
   * Must match the family name in the served stylesheet letter for letter, because the font test
   * looks for it there. That test also leaves out `Inter` by this name.
   */
  nombre: string
  /** List for `font-family`. */
  familia: string
  /** Name and weights, as the web-font service wants them. */
  google: string
  /**
   * A closed set of labels, so a misspelt one in the catalogue does not compile.
   */
  tipo: 'Con remate' | 'Llamativa' | 'Sin remate' | 'Manuscrita'
}

/** The fonts that a site can choose for its headings and its text, in the order in which they are offered. */
export const FUENTES_SITIO = {
  playfair: {
    nombre: 'Playfair Display',
    familia: "'Playfair Display', Georgia, serif",
    google: 'Playfair+Display:wght@400..800',
    tipo: 'Con remate',
  },
  cormorant: {
    nombre: 'Cormorant Garamond',
    familia: "'Cormorant Garamond', Georgia, serif",
    google: 'Cormorant+Garamond:wght@400;500;600;700',
    tipo: 'Con remate',
  },
  dm_serif: {
    nombre: 'DM Serif Display',
    familia: "'DM Serif Display', Georgia, serif",
    google: 'DM+Serif+Display',
    tipo: 'Con remate',
  },
  fraunces: {
    nombre: 'Fraunces',
    familia: "'Fraunces', Georgia, serif",
    google: 'Fraunces:wght@400..800',
    tipo: 'Con remate',
  },
  lora: {
    nombre: 'Lora',
    familia: "'Lora', Georgia, serif",
    google: 'Lora:wght@400..700',
    tipo: 'Con remate',
  },
  merriweather: {
    nombre: 'Merriweather',
    familia: "'Merriweather', Georgia, serif",
    google: 'Merriweather:wght@400;700;900',
    tipo: 'Con remate',
  },
  libre_baskerville: {
    nombre: 'Libre Baskerville',
    familia: "'Libre Baskerville', Georgia, serif",
    google: 'Libre+Baskerville:wght@400;700',
    tipo: 'Con remate',
  },
  bebas: {
    nombre: 'Bebas Neue',
    familia: "'Bebas Neue', Impact, sans-serif",
    google: 'Bebas+Neue',
    tipo: 'Llamativa',
  },
  oswald: {
    nombre: 'Oswald',
    familia: "'Oswald', Impact, sans-serif",
    google: 'Oswald:wght@400..700',
    tipo: 'Llamativa',
  },
  anton: { nombre: 'Anton', familia: "'Anton', Impact, sans-serif", google: 'Anton', tipo: 'Llamativa' },
  archivo_black: {
    nombre: 'Archivo Black',
    familia: "'Archivo Black', Arial Black, sans-serif",
    google: 'Archivo+Black',
    tipo: 'Llamativa',
  },
  montserrat: {
    nombre: 'Montserrat',
    familia: "'Montserrat', system-ui, sans-serif",
    google: 'Montserrat:wght@400..800',
    tipo: 'Sin remate',
  },
  poppins: {
    nombre: 'Poppins',
    familia: "'Poppins', system-ui, sans-serif",
    google: 'Poppins:wght@400;500;600;700;800',
    tipo: 'Sin remate',
  },
  inter: {
    nombre: 'Inter',
    familia: "'Inter', system-ui, sans-serif",
    google: 'Inter:wght@400..800',
    tipo: 'Sin remate',
  },
  dm_sans: {
    nombre: 'DM Sans',
    familia: "'DM Sans', system-ui, sans-serif",
    google: 'DM+Sans:wght@400..800',
    tipo: 'Sin remate',
  },
  nunito: {
    nombre: 'Nunito',
    familia: "'Nunito', system-ui, sans-serif",
    google: 'Nunito:wght@400..800',
    tipo: 'Sin remate',
  },
  raleway: {
    nombre: 'Raleway',
    familia: "'Raleway', system-ui, sans-serif",
    google: 'Raleway:wght@400..800',
    tipo: 'Sin remate',
  },
  work_sans: {
    nombre: 'Work Sans',
    familia: "'Work Sans', system-ui, sans-serif",
    google: 'Work+Sans:wght@400..800',
    tipo: 'Sin remate',
  },
  space_grotesk: {
    nombre: 'Space Grotesk',
    familia: "'Space Grotesk', system-ui, sans-serif",
    google: 'Space+Grotesk:wght@400..700',
    tipo: 'Sin remate',
  },
  outfit: {
    nombre: 'Outfit',
    familia: "'Outfit', system-ui, sans-serif",
    google: 'Outfit:wght@400..800',
    tipo: 'Sin remate',
  },
  josefin: {
    nombre: 'Josefin Sans',
    familia: "'Josefin Sans', system-ui, sans-serif",
    google: 'Josefin+Sans:wght@400..700',
    tipo: 'Sin remate',
  },
  pacifico: { nombre: 'Pacifico', familia: "'Pacifico', cursive", google: 'Pacifico', tipo: 'Manuscrita' },
  caveat: {
    nombre: 'Caveat',
    familia: "'Caveat', cursive",
    google: 'Caveat:wght@400..700',
    tipo: 'Manuscrita',
  },
} as const satisfies Record<string, FuenteSitio>

/**
 * Derived from the catalogue: adding or removing an entry changes this type without further edits.
 */
export type IdFuenteSitio = keyof typeof FUENTES_SITIO

/**
 * Keeps the written order of the catalogue; none of its keys looks like an integer, which
 * JavaScript would move to the front.
 */
export const IDS_FUENTES_SITIO = Object.keys(FUENTES_SITIO) as IdFuenteSitio[]

/**
 * Usable directly as a filter: of the choices `anton` and `Anton` only the first remains, since
 * ids are matched with their case, and an undefined choice drops out too.
 */
export function esFuenteSitio(valor: unknown): valor is IdFuenteSitio {
  // `some` with `===` takes an unknown value, whereas `includes` on this typed list would ask for
  // a cast.
  return IDS_FUENTES_SITIO.some((id) => id === valor)
}
