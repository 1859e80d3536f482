import { expect, test } from 'vitest'
import { archivosDePlataforma, pintarPlataforma } from '@/app/portada/pintarPlataforma.tsx'

const html =
  '<head><title>Tavrix</title><meta name="robots" content="x" /></head><body><div id="root"></div></body>'

test('each page of the platform is drawn whole, under its own name and address', async () => {
  const archivos = await archivosDePlataforma()
  const { rutas, preguntas } = JSON.parse(archivos.get('datos.json') ?? '')
  const titulos = new Set<string | undefined>()
  for (const ruta of rutas) {
    const pagina = (await pintarPlataforma(html, ruta, 'https://tavrix.mx')) ?? ''
    const contenido = archivos.get(`${ruta === '/' ? 'index' : ruta.slice(1)}.html`)
    expect(contenido).toMatch(/<main.*<h1.*<footer/s)
    expect(pagina).toContain(`<div id="root">${contenido}</div>`)
    expect(pagina).toContain(`<link rel="canonical" href="https://tavrix.mx${ruta}" />`)
    expect(pagina.match(/name="robots"/g)).toHaveLength(1)
    titulos.add(/<title>(.*?)<\/title>/.exec(pagina)?.[1])
  }
  expect(titulos.size).toBe(7)
  expect(archivos.get('index.html')).toContain(preguntas[0].respuesta)
  expect(await pintarPlataforma(html, '/registro', 'https://tavrix.mx')).toBeNull()
})
