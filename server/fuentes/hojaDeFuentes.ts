import { readFile } from 'node:fs/promises'
import { join } from 'node:path'

const paquetes = join(import.meta.dirname, '../../node_modules')
const maximoDeFamilias = 10
/** As many as there are weights, upright and slanted. */
const maximoDeCortes = 18

/**
 * The stylesheet for a query in the words of the web-font service: `family=Lora:ital,wght@0,400..700;1,400..600`.
 * Families that are not installed are left out, and the page falls back to those that it has.
 */
export async function hojaDeFuentes(consulta: URLSearchParams): Promise<string> {
  const reglas = await Promise.all(
    consulta
      .getAll('family')
      .slice(0, maximoDeFamilias)
      .flatMap((pedido) => {
        const [familia = '', cortes = ''] = pedido.split(':')
        return leerCortes(cortes).map((corte) => reglasDe(familia, corte))
      }),
  )
  // A family with all its weights in one file gives the same rules for each.
  return [...new Set(reglas)].join('')
}

/** Where a file named in such a stylesheet lies. */
export function archivoDeFuente(camino: string): string | null {
  const archivo = /^\/fuentes\/(@fontsource(-variable)?\/[a-z0-9-]+\/files\/[a-z0-9-]+\.woff2)$/.exec(
    camino,
  )?.[1]
  return archivo ? join(paquetes, archivo) : null
}

interface Corte {
  readonly peso: string
  readonly cursiva: boolean
}

/** Reads `ital,wght@0,400..700;1,400`: the axes, then their values for each cut. */
function leerCortes(texto: string): readonly Corte[] {
  const [ejes = '', valores = ''] = texto.split('@')
  const lugares = ejes.split(',')
  return valores.split(';', maximoDeCortes).map((valor) => {
    const de = (eje: string) => valor.split(',')[lugares.indexOf(eje)]
    return { peso: /^\d+/.exec(de('wght') ?? '')?.[0] ?? '400', cursiva: de('ital') === '1' }
  })
}

const leidas = new Map<string, string>()

async function reglasDe(familia: string, { peso, cursiva }: Corte): Promise<string> {
  const id = familia.toLowerCase().replaceAll(' ', '-')
  if (!/^[a-z0-9-]+$/.test(id)) return ''
  const final = cursiva ? '-italic.css' : '.css'
  const reglas =
    (await leerReglas(`@fontsource-variable/${id}`, `wght${final}`)) ??
    (await leerReglas(`@fontsource/${id}`, `${peso}${final}`)) ??
    ''
  // As this page writes it, and not as the first one did: "Open-Sans" is another font than "Open Sans".
  return reglas.replaceAll(/font-family:[^;]*/g, `font-family: "${familia}"`)
}

/** The rules of a package's own stylesheet, as far as a site in Spanish needs them; null where there is none. */
async function leerReglas(paquete: string, hoja: string): Promise<string | null> {
  const clave = `${paquete}/${hoja}`
  const leida = leidas.get(clave)
  if (leida !== undefined) return leida
  try {
    const { version } = JSON.parse(await readFile(join(paquetes, paquete, 'package.json'), 'utf8'))
    const original = await readFile(join(paquetes, clave), 'utf8')
    const reglas = (original.match(/@font-face\s*\{[^}]*\}/g) ?? [])
      .filter((regla) => /-latin(-ext)?-(wght|\d+)-/.test(regla))
      .map((regla) =>
        regla
          .replace(/src:[^;]*?url\(\.\/(files\/[\w-]+\.woff2)\)[^;]*/, (_, archivo) => {
            return `src: url(/fuentes/${paquete}/${archivo}?${version}) format("woff2")`
          })
          .replace(/\s+/g, ' '),
      )
      .join('')
    leidas.set(clave, reglas)
    return reglas
  } catch {
    return null
  }
}
