/** How wide a font writes Spanish beside the common one, in regular and in bold, and how far it reaches above and below. */
type Medidas = readonly [ancho: number, enNegrita: number, alto: number, bajo: number]

const sinRemate: Readonly<Record<string, Medidas>> = {
  Inter: [1.058, 1.018, 0.97, 0.24],
  Sora: [1.101, 1.054, 0.97, 0.29],
  'Bebas Neue': [0.742, 0.698, 0.9, 0.3],
  Oswald: [0.803, 0.856, 1.19, 0.29],
  Anton: [0.903, 0.85, 1.18, 0.33],
  'Archivo Black': [1.231, 1.158, 0.88, 0.21],
  Montserrat: [1.099, 1.09, 0.97, 0.25],
  Poppins: [1.116, 1.068, 1.05, 0.35],
  'DM Sans': [1.024, 1.014, 0.99, 0.31],
  Nunito: [0.996, 0.972, 1.01, 0.35],
  Raleway: [1.022, 0.996, 0.94, 0.23],
  'Work Sans': [1.101, 1.034, 0.93, 0.24],
  'Space Grotesk': [1.068, 1.008, 0.98, 0.29],
  Outfit: [0.974, 0.943, 1, 0.26],
  'Josefin Sans': [1.014, 1.01, 0.75, 0.25],
  Pacifico: [0.91, 0.856, 1.3, 0.45],
  Caveat: [0.751, 0.716, 0.96, 0.3],
  'Source Sans 3': [0.915, 0.908, 1.02, 0.4],
  Fredoka: [0.999, 0.936, 0.97, 0.24],
}

const conRemate: Readonly<Record<string, Medidas>> = {
  'Playfair Display': [1.107, 1.064, 1.08, 0.25],
  'Cormorant Garamond': [0.951, 0.905, 0.92, 0.29],
  'DM Serif Display': [1.092, 1.027, 1.04, 0.34],
  Fraunces: [1.147, 1.145, 0.98, 0.26],
  Lora: [1.149, 1.108, 1.01, 0.27],
  Merriweather: [1.176, 1.138, 0.98, 0.27],
  'Libre Baskerville': [1.26, 1.211, 0.97, 0.27],
}

/** Common fonts, by sorts that write equally wide. Of the first two every device has one. */
const comunes = [
  { de: sinRemate, nombres: ['Arial', 'Liberation Sans', 'Roboto'], ancho: 1 },
  { de: conRemate, nombres: ['Times New Roman', 'Liberation Serif'], ancho: 1 },
  { de: conRemate, nombres: ['Noto Serif'], ancho: 1.184 },
]

/**
 * How much farther the common fonts reach above and below. A text that grows by a hair when its font arrives counts as painted
 * only then, and some are written up to a thirtieth wider than the measures say. Less would be lost in whole pixels.
 */
const holgura = 0.12

/**
 * Sets the texts of a drawn page in a common font that takes the room of the real one until that has arrived, so that
 * nothing moves then.
 */
export function conLetrasDeMientras(pagina: string): string {
  const reglas = new Set<string>()
  const escrita = pagina.replace(/<style.*?<\/style>/gs, (estilos) =>
    estilos.replace(/(--[\w-]+:\s*)(["'])([\w ]+)\2/g, (fuente, _, comilla, familia) => {
      const suyas = comunes.flatMap(({ de, nombres: [nombre = '', ...otros], ancho }) => {
        const medidas = de[familia]
        if (!medidas) return []
        const suya = `${familia} como ${nombre}`
        reglas.add(reglasDe(suya, [nombre, ...otros], medidas, ancho))
        return `${comilla}${suya}${comilla}`
      })
      return [fuente, ...suyas].join(', ')
    }),
  )
  return reglas.size === 0
    ? pagina
    : escrita.replace('</head>', () => `<style>${[...reglas].join('')}</style></head>`)
}

function reglasDe(
  familia: string,
  nombres: readonly string[],
  [normal, negrita, alto, bajo]: Medidas,
  anchoComun: number,
): string {
  const regla = (pesos: string, corte: string, ancho: number) => {
    const tamano = ancho / anchoComun
    const locales = nombres.map((nombre) => `local("${nombre}${corte}")`)
    const ajustes = {
      'size-adjust': tamano,
      'ascent-override': (alto + holgura) / tamano,
      'descent-override': (bajo + holgura) / tamano,
    }
    const medidas = Object.entries(ajustes).map(
      ([ajuste, parte]) => `${ajuste}:${(100 * parte).toFixed(1)}%;`,
    )
    return `@font-face{font-family:"${familia}";font-weight:${pesos};src:${locales};${medidas.join('')}line-gap-override:0%}`
  }
  return regla('100 500', '', normal) + regla('600 900', ' Bold', negrita)
}
