import { readFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { chromium } from '@playwright/test'
import sharp from 'sharp'
import { encontrarOInstalarChromium } from './chromium.ts'

// Draws the pictures of the platform's own site from what lies in `dibujos`. Run it after a change there.

const raiz = resolve(import.meta.dirname, '..')
const dibujo = (nombre: string) => join(import.meta.dirname, 'dibujos', nombre)

const logo = await readFile(dibujo('logo.svg'), 'utf8')
const enGrande = (svg: string) => sharp(Buffer.from(svg), { density: 216 }).resize(504)
await enGrande(logo).webp({ lossless: true }).toFile(join(raiz, 'web/core/tema/tavrix-wordmark.webp'))
await enGrande(logo.replaceAll('#16213A', '#fff'))
  .png({ palette: true, colours: 32 })
  .toFile(join(raiz, 'web/platform/marketing/marco/tavrix-wordmark-blanco.png'))

const foto = join(raiz, 'public/casos/pelkor/equipo')
const equipo = () => sharp(dibujo('equipo.svg'))
await equipo().jpeg({ quality: 82, mozjpeg: true }).toFile(`${foto}.jpg`)
for (const ancho of [480, 960]) {
  await equipo().resize(ancho).webp({ quality: 82 }).toFile(`${foto}-${ancho}.webp`)
}

const navegador = await chromium.launch({
  executablePath: encontrarOInstalarChromium() ?? undefined,
  args: ['--no-sandbox'],
})
const pagina = await navegador.newPage({ viewport: { width: 1200, height: 630 } })
await pagina.goto(pathToFileURL(dibujo('og.html')).href)
await pagina.evaluate('document.fonts.ready')
const vista = await pagina.screenshot()
await navegador.close()
await sharp(vista).png({ palette: true, colours: 128 }).toFile(join(raiz, 'public/og-tavrix.png'))
