/*
 * Checks the platform's own pages in two steps: `archivosDePlataforma` yields the drawn contents
 * and a list of routes, and `pintarPlataforma` sets such a content into the HTML with its head.
 * Addresses outside that list are tried separately.
 */
import { expect, test } from 'vitest'
import { archivosDePlataforma, hayEnPlataforma, pintarPlataforma } from '@/app/portada/pintarPlataforma.tsx'

const html =
  '<head><title>Tavrix</title><meta name="robots" content="x" /></head><body><div id="root"></div></body>'

test('each page of the platform is drawn whole, under its own name and address', async () => {
  const archivos = await archivosDePlataforma()
  const { rutas, preguntas } = JSON.parse(archivos.get('datos.json') ?? '')
  const titulos = new Set<string | undefined>()
  for (const ruta of rutas) {
    const pagina = (await pintarPlataforma(html, ruta, 'https://tavrix.mx')) ?? ''
    // The home is kept as `index.html`, and `/registro` would be `registro.html`.
    const contenido = archivos.get(`${ruta === '/' ? 'index' : ruta.slice(1)}.html`)
    expect(contenido).toMatch(/<main.*<h1.*<footer/s)
    expect(pagina).toContain(`<div id="root">${contenido}</div>`)
    expect(pagina).toContain(`<link rel="canonical" href="https://tavrix.mx${ruta}" />`)
    expect(pagina.match(/name="robots"/g)).toHaveLength(1)
    titulos.add(/<title>(.*?)<\/title>/.exec(pagina)?.[1])
  }
  // A set keeps equal titles once, so two pages sharing a name would lower the count. A new page
  // with its own title raises it.
  expect(titulos.size).toBe(7)
  expect(archivos.get('index.html')).toContain(preguntas[0].respuesta)
})

test.each([
  ['/registro', true, 'Crea tu restaurante | Tavrix'],
  ['/empresa/', true, 'Tavrix'],
  ['/no-hay', false, 'Página no encontrada'],
  ['/cocina', false, 'Página no encontrada'],
  ['/pos/mesas', true, null],
])('%s says what it is before any script runs', async (ruta, hay, titulo) => {
  expect(hayEnPlataforma(ruta)).toBe(hay)
  const pagina = await pintarPlataforma(html, ruta, 'https://tavrix.mx')
  // The address exists, yet nothing is drawn for it, so there is no head to check.
  if (titulo === null) return expect(pagina).toBeNull()
  expect(/<title>(.*?)<\/title>/.exec(pagina ?? '')?.[1]).toContain(titulo)
  expect(pagina).toContain(`name="robots" content="${ruta === '/empresa/' ? 'index' : 'noindex'}, `)
  expect(pagina).toContain('property="og:image" content="https://tavrix.mx/')
})
