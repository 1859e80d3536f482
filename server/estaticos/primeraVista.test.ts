/*
 * Writes tiny drawing modules into a temporary folder, gives PrimeraVista a database that answers
 * by host name, and checks which page each address gets. All steps share one PrimeraVista and one
 * counter of drawings, so the numbers in the expected pages depend on the order of the requests.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { PrimeraVista } from './primeraVista.ts'

test('a page is drawn once for all names of its restaurant, and holds the one that was asked', async () => {
  const carpeta = await mkdtemp(join(tmpdir(), 'tavrix-vista-'))
  onTestFinished(() => rm(carpeta, { recursive: true, force: true }))
  await mkdir(join(carpeta, 'servidor'))
  await writeFile(join(carpeta, 'index.html'), 'Inicio')
  // `veces` grows with each drawing and is written into the page: a repeated number means that a
  // drawing was used again. The restaurant `enorme` keeps the processor busy for 1,050 ms, and
  // with a `principio` the page shows just the categories of the dishes it was given.
  await writeFile(
    join(carpeta, 'servidor/pintarPagina.mjs'),
    `let veces = 0
    export const lugarDe = (ruta) => (ruta === '/' ? { ruta, falta: false } : { ruta: '/otra', falta: true })
    export const nombrarPagina = (html, { falta }, { empresa }) => [html, 'de', empresa.id, falta].join(' ')
    export const pintarEntrada = (html) => html + ' para entrar'
    export const pintarSinRestaurante = (html) => html + ' sin restaurante'
    export const pintarPagina = (html, lugar, { host, empresa, principio }) => {
      if (principio) return principio.platillos.map(({ category_id }) => category_id).join('')
      const fin = performance.now() + (empresa.id === 'enorme' ? 1_050 : 0)
      while (performance.now() < fin);
      return [html, ++veces, host, empresa.id].join(' ')
    }`,
  )
  await writeFile(
    join(carpeta, 'servidor/pintarPlataforma.mjs'),
    `export const esDePlataforma = ({ hostname }) => hostname === 'plataforma.test'
    export const hayEnPlataforma = (ruta) => ruta !== '/inventada'
    export const pintarPlataforma = async (html, ruta, origen) =>
      ruta === '/pos/caja' ? null : [html, origen + ruta].join(' ')`,
  )
  // Every third dish is in `a`, which makes 60 there and 120 in `b`, mixed in the list; their
  // descriptions alone take 360,000 characters.
  const cartaLarga = JSON.stringify({
    categorias: [{ id: 'a' }, { id: 'b' }],
    platillos: Array.from({ length: 180 }, (_, cual) => ({
      category_id: cual % 3 ? 'b' : 'a',
      description: 'x'.repeat(2_000),
    })),
  })
  // Each restaurant lies at its own name, whatever port follows it.
  const consultar = async (_: string, [dato]: readonly unknown[] = []) => [
    {
      empresa: dato === 'nadie.test' ? null : { id: `${dato}`.split('.')[0] },
      cabe: dato !== 'largo',
      carta: dato === 'surtida' ? cartaLarga : null,
    },
  ]
  // Collects the name under which each piece of work reaches the database; a call without one
  // would leave undefined here.
  const quienes = new Set<string | undefined>()
  const base: ConstructorParameters<typeof PrimeraVista>[0] = {
    comoPersona({ quien }, trabajo) {
      quienes.add(quien)
      return trabajo({ consultar, ejecutar: async () => {} } as never)
    },
  }
  const vista = new PrimeraVista(base, carpeta)
  const paginas = []
  // Three of the four are the same restaurant, with a port or a final dot added. They share
  // drawing 1, yet each page shows the host as it was asked.
  for (const host of ['una.test', 'una.test:81', 'otra.test', 'una.test.:82']) {
    const vestida = await vista.vestir(join(carpeta, 'index.html'), new URL(`http://${host}/`), '203.0.113.1')
    paginas.push(vestida?.pagina)
  }
  expect(paginas).toEqual([
    'Inicio 1 una.test una',
    'Inicio 1 una.test:81 una',
    'Inicio 2 otra.test otra',
    'Inicio 1 una.test.:82 una',
  ])
  // A site that takes long is drawn no more for a while, and the others are.
  vi.spyOn(Date, 'now').mockReturnValue(0)
  const pedir = (direccion: string) =>
    vista.vestir(join(carpeta, 'index.html'), new URL(direccion), '203.0.113.1')
  // Of the 180 dishes 100 arrive, in the order of the categories: all 60 of `a`, then 40 of `b`.
  expect((await pedir('http://surtida.test/menu'))?.pagina).toBe('a'.repeat(60) + 'b'.repeat(40))
  // This drawing takes more than the 1,000 ms that a restaurant has in a minute, so it still comes
  // out, and the next page of `enorme` is only named. With Date.now held at 0 the minute cannot
  // end in between.
  expect(await pedir('http://enorme.test/')).toEqual({ pagina: 'Inicio 3 enorme.test enorme', falta: false })
  expect(await pedir('http://enorme.test/no-hay')).toEqual({ pagina: 'Inicio de enorme true', falta: true })
  // Here `cabe` is false, and the page gets its name without being drawn.
  expect(await pedir('http://largo.test/')).toEqual({ pagina: 'Inicio de largo false', falta: false })
  // Number 4 follows the 3 of `enorme`, so the two requests between them drew nothing. `lugarDe`
  // gives the same place for every path but `/`, which is why /registro gets this drawing too.
  expect(await pedir('http://otra.test/no-hay')).toEqual({ pagina: 'Inicio 4 otra.test otra', falta: true })
  // Whoever makes an account sees the restaurant at once; an order's page is only its guest's.
  expect((await pedir('http://otra.test/registro'))?.pagina).toBe('Inicio 4 otra.test otra')
  expect((await pedir('http://otra.test/seguir/llave'))?.pagina).toBe('Inicio de otra true')
  expect(await pedir('http://nadie.test/menu')).toEqual({ pagina: 'Inicio sin restaurante', falta: true })
  // With null the caller sends index.html as it is.
  expect(await pedir('http://nadie.test/pos')).toBeNull()
  vi.mocked(Date.now).mockRestore()

  // Passes no address, so any work at the database would show up in `quienes`.
  const dePlataforma = (ruta: string) =>
    vista.vestir(join(carpeta, 'index.html'), new URL(`http://plataforma.test:83${ruta}`))
  const origen = 'Inicio http://plataforma.test:83'
  expect(await dePlataforma('/empresa')).toEqual({ pagina: `${origen}/empresa`, falta: false })
  expect(await dePlataforma('/pos')).toEqual({ pagina: 'Inicio para entrar', falta: false })
  expect(await dePlataforma('/pos/caja')).toBeNull()
  // `hayEnPlataforma` denies this path, and the page for /no-encontrada is drawn in its place.
  expect(await dePlataforma('/inventada')).toEqual({ pagina: `${origen}/no-encontrada`, falta: true })
  // Callers without a name come before all others at the database.
  expect([...quienes]).toEqual(['203.0.113.1'])
})
