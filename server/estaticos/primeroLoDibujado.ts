import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { hojaDeFuentes } from '../fuentes/hojaDeFuentes.ts'
import { conLetrasDeMientras } from '../fuentes/letrasDeMientras.ts'
import { estilosUsados, leerHoja } from './estilosUsados.ts'

/**
 * Puts a drawn page in the order in which a phone on a thin line shows it soonest: the styles that it needs, itself, and
 * only then the fonts, the scripts and all other styles.
 */
export async function primeroLoDibujado(dibujada: string, carpetaCliente: string): Promise<string> {
  const pagina = await incluirFuentes(dibujada)
  return /\sclass="/.test(pagina)
    ? alFinal(esperarPortada(conLetrasDeMientras(await incluirEstilos(pagina, carpetaCliente))))
    : pagina
}

/** Writes the rules of the site's fonts into the page: a stylesheet of their own would be one more wait before the text. */
async function incluirFuentes(pagina: string): Promise<string> {
  const enlace = /<link rel="stylesheet" data-hoja="([^"]+)" href="\/fuentes\/css2\?([^"]+)">/g
  const hojas = await Promise.all(
    [...pagina.matchAll(enlace)].map(([, , consulta]) => hojaDeFuentes(new URLSearchParams(consulta))),
  )
  return pagina.replace(enlace, (_, hoja) => {
    const reglas = hojas.shift() ?? ''
    // Known only once the styles are there, a font would come after the text that it moves.
    const primeras = new Map(
      [
        ...reglas.matchAll(
          /font-family: "([^"]+)"; font-style: normal;[^}]*?url\(([^)]*-latin-(?!ext)[^)]*)\)/g,
        ),
      ]
        .reverse()
        .map(([, familia, archivo]) => [familia, archivo]),
    )
    const pedidas = [...primeras.values()].map(
      (archivo) => `<link rel="preload" as="font" type="font/woff2" crossorigin href="${archivo}">`,
    )
    return `${pedidas.join('')}<style data-hoja="${hoja}">${reglas}</style>`
  })
}

/** The client's stylesheets by their text. */
const hojas = new Map<string, ReturnType<typeof leerHoja>>()

/**
 * Writes into the page what it needs of the client's stylesheets, which are five times as long. The client asks for the
 * main one, in its old place, before it draws anything.
 */
async function incluirEstilos(pagina: string, carpetaCliente: string): Promise<string> {
  const [enlace, resto, archivo] =
    /<link rel="stylesheet"([^>]*) href="(\/assets\/[^"]+)">/.exec(pagina) ?? []
  if (!enlace || !archivo) return pagina
  const principal = await readFile(join(carpetaCliente, archivo), 'utf8')
  const usados = (css: string) => {
    const hoja = hojas.get(css) ?? leerHoja(css)
    // A new build has others.
    if (hojas.size > 3) hojas.clear()
    hojas.set(css, hoja)
    return `<style>${estilosUsados(hoja, pagina)}</style>`
  }
  return pagina
    .replace('<html', '<html data-pintada')
    .replace(/<style data-entera>(.*?)<\/style>/s, (_, css) => usados(css))
    .replace(enlace, () => `${usados(principal)}<link data-al-rato${resto} href="${archivo}">`)
}

/** Letters that a browser waits for before it shows anything: they come with the first ones. */
const portadaMaxima = 30_000
const trasPortada = 'tras-la-portada'

/**
 * Has a page's cover shown as a whole: what stands at its lower edge would jump up as the rest arrives. The browser waits for
 * whatever comes behind it.
 */
function esperarPortada(pagina: string): string {
  const acaba = pagina.indexOf('</section>')
  if (acaba < 0 || acaba - pagina.indexOf('<body') > portadaMaxima) return pagina
  const resto = pagina
    .slice(acaba)
    .replace(/<\w+(?![^>]* id=)/, (siguiente) => `${siguiente} id="${trasPortada}"`)
  return (pagina.slice(0, acaba) + resto).replace(
    '</head>',
    `<link rel="expect" blocking="render" href="#${trasPortada}"></head>`,
  )
}

/** Moves what the page's head would have fetched and run behind the page itself. */
function alFinal(pagina: string): string {
  const cuerpo = pagina.indexOf('<body')
  const despues: string[] = []
  const cabeza = pagina
    .slice(0, cuerpo)
    .replace(/<script\b.*?<\/script>|<link rel="(module)?preload"[^>]*>/gs, (cosa) => {
      // It decides whether this visitor may see the page that was drawn.
      if (cosa.startsWith('<script>') && / data-sin=/.test(pagina.slice(0, cuerpo))) return cosa
      despues.push(cosa)
      return ''
    })
    // Text whose font is about to come waits for it a moment, and then stands where it stays.
    .replace(/font-display:\s*swap/g, 'font-display:fallback')
  const fin = pagina.lastIndexOf('</body>')
  return cabeza + pagina.slice(cuerpo, fin) + despues.join('') + pagina.slice(fin)
}
