import { decode } from 'npm:fast-png@8'
import type { ColoresIA } from '../../_comun/BorradorIA.ts'
import { esBomba } from './esBomba.ts'
import { esAbrible } from './medidasDeImagen.ts'

type Rgb = readonly [number, number, number]

/** Pixels looked at: enough for any logo. */
const MUESTRAS = 40_000
/** Of the largest picture that is opened, with four channels. */
const BYTES = 110_000_000
const TINTA = '#1c1917'
const ACENTO = '#b45309'

/** The colours of a logo, the strongest first; null for a file that is no PNG, or one without a colour. */
export function coloresDeLogo(png: Uint8Array): ColoresIA | null {
  const colores = contar(png)
  const vivos = colores.filter((color) => viveza(color) > 0.25)
  const [primario] = vivos
  if (!primario) return colores.length > 0 ? { primario: TINTA, secundario: TINTA, acento: ACENTO } : null
  const otro = vivos.find((color) => distancia(color, primario) > 90)
  const oscuro = colores.find((color) => brillo(color) < 70 && distancia(color, primario) > 60)
  return {
    primario: hex(primario),
    secundario: oscuro ? hex(oscuro) : hex(mezclar(primario, [20, 18, 16], 0.78)),
    acento: otro ? hex(visible(otro)) : ACENTO,
  }
}

/** The colours that fill the picture, from the most frequent; white is its paper. */
function contar(png: Uint8Array): Rgb[] {
  if (!esAbrible(png) || esBomba(png, BYTES)) return []
  let imagen: ReturnType<typeof decode>
  try {
    imagen = decode(png)
  } catch {
    return []
  }
  const { data, channels, depth, width, height, palette } = imagen
  if (depth !== 8) return []
  const grupos = new Map<number, { veces: number; suma: [number, number, number] }>()
  const paso = Math.max(1, Math.floor((width * height) / MUESTRAS))
  for (let i = 0; i < width * height; i += paso) {
    const pixel = palette ? (palette[data[i] ?? 0] ?? []) : data.subarray(i * channels, (i + 1) * channels)
    const gris = !palette && channels < 3
    const [r = 0, g = r, b = r] = gris ? [pixel[0] ?? 0] : pixel
    const alfa = gris ? pixel[1] : pixel[3]
    if ((alfa ?? 255) < 200 || Math.min(r, g, b) > 235) continue
    const clave = ((r >> 5) << 6) | ((g >> 5) << 3) | (b >> 5)
    const grupo = grupos.get(clave) ?? { veces: 0, suma: [0, 0, 0] }
    grupo.veces++
    grupo.suma = [grupo.suma[0] + r, grupo.suma[1] + g, grupo.suma[2] + b]
    grupos.set(clave, grupo)
  }
  const todos = [...grupos.values()].toSorted((a, b) => b.veces - a.veces)
  // Soft edges make many colours that nobody sees.
  const minimo = (todos[0]?.veces ?? 0) / 25
  return todos
    .filter(({ veces }) => veces >= minimo)
    .map(({ veces, suma: [r, g, b] }) => [r / veces, g / veces, b / veces] as const)
}

const viveza = (color: Rgb) => (Math.max(...color) - Math.min(...color)) / Math.max(1, ...color)
const brillo = ([r, g, b]: Rgb) => 0.3 * r + 0.59 * g + 0.11 * b
const distancia = (uno: Rgb, otro: Rgb) => Math.hypot(uno[0] - otro[0], uno[1] - otro[1], uno[2] - otro[2])
const mezclar = (uno: Rgb, otro: Rgb, parte: number): Rgb => [
  uno[0] + (otro[0] - uno[0]) * parte,
  uno[1] + (otro[1] - uno[1]) * parte,
  uno[2] + (otro[2] - uno[2]) * parte,
]
/** Dark enough to be seen on a white page. */
const visible = (color: Rgb): Rgb => (brillo(color) > 148 ? visible(mezclar(color, [0, 0, 0], 0.06)) : color)
const hex = (color: Rgb) => `#${color.map((c) => Math.round(c).toString(16).padStart(2, '0')).join('')}`
