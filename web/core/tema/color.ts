/** Channels from 0 to 255. */
interface Rgb {
  r: number
  g: number
  b: number
}

/** Hue in degrees; saturation and lightness from 0 to 1. */
interface Hsl {
  h: number
  s: number
  l: number
}

/** Reads "#rrggbb" or "#rgb", with or without the "#". Colours come out of stored documents, so anything may come. */
export function hexARgb(texto: unknown): Rgb | null {
  if (typeof texto !== 'string') return null
  const digitos = texto.trim().replace(/^#/, '')
  const seis = digitos.length === 3 ? digitos.replace(/./g, '$&$&') : digitos
  if (!/^[0-9a-f]{6}$/i.test(seis)) return null
  const valor = Number.parseInt(seis, 16)
  return { r: valor >> 16, g: (valor >> 8) & 255, b: valor & 255 }
}

export function rgbAHex({ r, g, b }: Rgb): string {
  const canales = [r, g, b].map((canal) => Math.round(Math.min(255, Math.max(0, canal))))
  return `#${canales.map((canal) => canal.toString(16).padStart(2, '0')).join('')}`
}

export function normalizarHex(texto: unknown): string | null {
  const rgb = hexARgb(texto)
  return rgb && rgbAHex(rgb)
}

export function rgbAHsl(rgb: Rgb): Hsl {
  const [r, g, b] = [rgb.r / 255, rgb.g / 255, rgb.b / 255]
  const max = Math.max(r, g, b)
  const min = Math.min(r, g, b)
  const l = (max + min) / 2
  const d = max - min
  if (d === 0) return { h: 0, s: 0, l }
  const s = d / (l > 0.5 ? 2 - max - min : max + min)
  if (max === r) return { h: 60 * ((g - b) / d + (g < b ? 6 : 0)), s, l }
  if (max === g) return { h: 60 * ((b - r) / d + 2), s, l }
  return { h: 60 * ((r - g) / d + 4), s, l }
}

export function hslARgb({ h, s, l }: Hsl): Rgb {
  const amplitud = s * Math.min(l, 1 - l)
  const canal = (n: number) => {
    const k = (((n + h / 30) % 12) + 12) % 12
    return 255 * (l - amplitud * Math.max(-1, Math.min(k - 3, 9 - k, 1)))
  }
  return { r: canal(0), g: canal(8), b: canal(4) }
}

/** The form of every colour variable, without `hsl()` around it, so that a stylesheet can add an opacity. */
export function hexAHsl(texto: unknown): string | null {
  const rgb = hexARgb(texto)
  if (!rgb) return null
  const { h, s, l } = rgbAHsl(rgb)
  return `${Math.round(h)} ${Math.round(s * 100)}% ${Math.round(l * 100)}%`
}

/** `fraccion` 0 is the first colour, 1 the second. */
export function mezclarColores(a: string, b: string, fraccion: number): string {
  const [desde, hasta] = [hexARgb(a), hexARgb(b)]
  if (!desde || !hasta) return normalizarHex(a) ?? '#000000'
  return rgbAHex({
    r: desde.r + (hasta.r - desde.r) * fraccion,
    g: desde.g + (hasta.g - desde.g) * fraccion,
    b: desde.b + (hasta.b - desde.b) * fraccion,
  })
}
