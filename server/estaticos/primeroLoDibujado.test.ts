/*
 * Compares the markup that primeroLoDibujado gives back with what a browser should receive first.
 * The first test writes a stylesheet into a temporary client folder; the pages of the others link
 * none, so nothing is read for them.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { primeroLoDibujado } from './primeroLoDibujado.ts'

test('a drawn page comes with its styles, and before whatever else the client needs', async () => {
  const carpeta = await mkdtemp(join(tmpdir(), 'tavrix-pagina-'))
  onTestFinished(() => rm(carpeta, { recursive: true, force: true }))
  await mkdir(join(carpeta, 'assets'))
  await writeFile(join(carpeta, 'assets/index-1.css'), '.rojo{color:red}.azul{color:blue}')
  const pagina = (cuerpo: string) =>
    `<html><head><script>a()</script><script type="module" src="/assets/index-1.js"></script><link rel="stylesheet" crossorigin href="/assets/index-1.css"></head><body>${cuerpo}</body></html>`
  // No element has the class azul, so of both sheets only the rules for rojo may stay. The text $&
  // would be expanded if page text ever served as a replacement string.
  const dibujada = pagina('<style data-entera>.azul{top:0}.rojo{top:1px}</style><p class="rojo">$&</p>')
  expect(await primeroLoDibujado(dibujada, carpeta)).toBe(
    '<html data-pintada><head><style>.rojo{color:red}</style><link data-al-rato crossorigin href="/assets/index-1.css"></head>' +
      '<body><style>.rojo{top:1px}</style><p class="rojo">$&</p><script>a()</script><script type="module" src="/assets/index-1.js"></script></body></html>',
  )
  // What only the client draws waits for it as it is.
  expect(await primeroLoDibujado(pagina('<div id="root"></div>'), carpeta)).toBe(
    pagina('<div id="root"></div>'),
  )
})

test('the texts of a drawn page keep their room when their font arrives', async () => {
  const servida = await primeroLoDibujado(
    `<html><head></head><body><style>:root { --texto: 'Lora', serif }</style><p class="a">--x: 'Lora', nuestra perrita</p></body></html>`,
    '',
  )
  expect(servida).toContain(`--texto: 'Lora', 'Lora como Times New Roman', 'Lora como Noto Serif', serif`)
  expect(servida).toContain('@font-face{font-family:"Lora como Noto Serif"')
  // This looks like a declaration, but outside a style element it stays as written.
  expect(servida).toContain(`>--x: 'Lora', nuestra perrita<`)
})

test('a page is shown once its cover is whole, unless that is long', async () => {
  const pagina = (portada: string) =>
    primeroLoDibujado(
      `<html><head></head><body><section class="a">${portada}</section><p>Sigue</p></body></html>`,
      '',
    )
  // The id goes to the first tag behind the cover, and \1 ties the link to it.
  expect(await pagina('Hola')).toMatch(/rel="expect" blocking="render" href="#([\w-]+)".*<p id="\1">Sigue/)
  // 36,000 letters are more than the 30,000 that a cover may have.
  expect(await pagina('Hola'.repeat(9_000))).not.toContain('expect')
})
