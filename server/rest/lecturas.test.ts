/*
 * Runs read requests against a live test server and compares the answers, from the choice of
 * columns to filters, embedded relations, order, paging and formats. One server is opened before
 * the tests and closed after them. The tests only read, so they can share its rows, and the ids
 * and titles expected in one test are the same rows as in the next. Most queries go through the
 * Supabase client and datos, which fails on an error; plain fetch is used where the client would
 * hide the exact text or headers.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ServidorDePrueba } from '../pruebas/servidor.ts'
import { abrirBiblioteca, datos } from './pruebas/biblioteca.ts'

let servidor: ServidorDePrueba
let anonimo: SupabaseClient
beforeAll(async () => {
  servidor = await abrirBiblioteca()
  anonimo = servidor.cliente()
})
afterAll(() => servidor.cerrar())

/**
 * Starts a new query at each call, because the client's filter methods change the builder they are
 * called on.
 */
const libros = () => anonimo.from('libros')
/**
 * Sorted by id, since the answers are compared as lists and the database promises no order by
 * itself.
 */
const ids = () => libros().select('id').order('id')

test('columns by alias, cast and JSON path, with numbers as numbers and json text as stored', async () => {
  // As a number the price loses its last zero, while the cast to text keeps the stored 120.50.
  // List positions count from 0, so tomos->1 of [1,2] is 2. A path without an alias is named after
  // its last key, not after the position: tomos, temas.
  expect(
    await datos(
      libros()
        .select(
          'nombre:titulo, precio, p:precio::text, datos->tapa->>color, datos->tomos->1, temas->0, "de gala"',
        )
        .eq('id', 1),
    ),
  ).toEqual([
    {
      nombre: 'Moles',
      precio: 120.5,
      p: '120.50',
      color: 'rojo',
      tomos: 2,
      temas: 'maíz',
      'de gala': true,
    },
  ])
  // Fetched without the client, which would parse the JSON and so lose the spaces and the 1.0 that
  // this checks.
  const cruda = await fetch(`${servidor.url}/rest/v1/libros?select=pagina&id=eq.1`, {
    headers: { apikey: servidor.claves.publica },
  })
  expect(await cruda.text()).toBe('[{"pagina":{"z": 1.0, "a":  2}}]')
})

test('a caller may call fields as he likes, also as the statement calls its rows', async () => {
  // The embedding goes from author 2 to his books and from each book back to its author, so r1
  // shows PE and 2 again.
  expect(
    await datos(
      anonimo
        .from('autores')
        .select(
          'f:nombre, p:id, t0:pais, f0:libros!autor_id(f:titulo, r1:autores!autor_id(f:pais, hasta:id))',
        )
        .eq('id', 2),
    ),
  ).toEqual([{ f: 'Beto', p: 2, t0: 'PE', f0: [{ f: 'Panes', r1: { f: 'PE', hasta: 2 } }] }])
  // CSV writes the price with its stored scale, 120.50, where JSON gives 120.5.
  expect(await datos(libros().select('f:id, pieza:precio').eq('id', 1).csv())).toBe('f,pieza\n1,120.50')
})

test('long answers travel packed for those who can unpack them', async () => {
  // Well beyond the 4,000 characters above which enviar packs an answer.
  const larga = 'rpc/rellenar?largo=20000'
  const pedir = (ruta: string, acepta: string) =>
    fetch(`${servidor.url}/rest/v1/${ruta}`, {
      headers: { apikey: servidor.claves.publica, 'accept-encoding': acepta },
    })
  // Asks for identity by name, because fetch would otherwise offer encodings of its own. This
  // plain text is the measure for the packed answers.
  const llana = await pedir(larga, 'identity')
  expect(llana.headers.get('content-encoding')).toBeNull()
  const texto = await llana.text()
  for (const codificacion of ['gzip', 'br']) {
    const empacada = await pedir(larga, codificacion)
    expect(empacada.headers.get('content-encoding')).toBe(codificacion)
    // The header counts the packed bytes, whereas text() below gives what fetch has already
    // unpacked.
    expect(Number(empacada.headers.get('content-length'))).toBeLessThan(texto.length / 5)
    expect(await empacada.text()).toBe(texto)
  }
  // Three short rows stay under the limit, so they go out plain although gzip is accepted.
  expect((await pedir('libros?select=id', 'gzip')).headers.get('content-encoding')).toBeNull()
})

// Each case has a name, the filters to add to ids() and the ids that must remain. Book 3 has no
// section: isDistinct keeps it, where a plain neq would drop the null. In the nested or, the
// quoted title finds book 2, and book 3 comes in through id > 2 and neither used nor about maíz.
test.each<[string, (q: ReturnType<typeof ids>) => ReturnType<typeof ids>, number[]]>([
  ['eq', (q) => q.eq('titulo', 'Salsas, y "más"'), [2]],
  ['neq on an enum', (q) => q.neq('estado', 'nuevo'), [2]],
  ['gt and lte', (q) => q.gt('precio', 60.25).lte('precio', 120.5), [1, 2]],
  ['like and ilike', (q) => q.like('titulo', '%s').ilike('titulo', 'P*'), [3]],
  ['likeAnyOf', (q) => q.likeAnyOf('titulo', ['Mo%', 'Pa%']), [1, 3]],
  ['is null, not is true', (q) => q.is('datos', null).not('de gala', 'is', true), [3]],
  ['isDistinct', (q) => q.isDistinct('seccion_id', 3), [1, 3]],
  ['in with commas and quotes', (q) => q.in('titulo', ['Moles', 'a,b', 'Panes']), [1, 3]],
  ['notIn', (q) => q.notIn('id', [1, 2]), [3]],
  ['in of nothing', (q) => q.in('id', []), []],
  [
    'contains in lists and JSON',
    (q) => q.contains('temas', ['chile']).contains('datos', { tapa: { color: 'azul' } }),
    [2],
  ],
  [
    'containedBy and overlaps',
    (q) => q.containedBy('temas', ['chile', 'trigo']).overlaps('temas', ['trigo']),
    [3],
  ],
  ['ranges', (q) => q.rangeLt('vigencia', '[2026-02-15,2026-03-01)'), [1]],
  ['JSON path', (q) => q.eq('datos->tapa->>color', 'azul'), [2]],
  ['JSON value', (q) => q.eq('datos->tomos', '[1,2]'), [1]],
  [
    'or with nested and, quoting and lists',
    (q) => q.or('titulo.eq."Salsas, y \\"más\\"",and(id.gt.2,not.or(estado.eq.usado,temas.cs.{maíz}))'),
    [2, 3],
  ],
  ['two filters on a column', (q) => q.gte('id', 2).lt('id', 3), [2]],
])('filters: %s', async (_nombre, filtrar, esperados) => {
  expect(await datos(filtrar(ids()))).toEqual(esperados.map((id) => ({ id })))
})

test('filters that could keep the database busy serve the project itself only', async () => {
  // Each of these finds only book 1. In the long lists the first entry has no number (i is 0), so
  // it is the one that matches: Moles, then Moles1 to Moles40.
  const filtros: ((q: ReturnType<typeof ids>) => ReturnType<typeof ids>)[] = [
    (q) => q.regexMatch('titulo', '^M').regexIMatch('titulo', '^m'),
    (q) => q.textSearch('titulo', 'moles', { config: 'simple', type: 'plain' }),
    (q) => q.or(Array.from({ length: 41 }, (_, i) => `titulo.eq.Moles${i || ''}`).join()),
    (q) =>
      q.likeAnyOf(
        'titulo',
        Array.from({ length: 41 }, (_, i) => `Mo%${i || ''}`),
      ),
  ]
  const proyecto = servidor.cliente(servidor.claves.servicio)
  const alguien = servidor.cliente(await servidor.token('00000000-0000-0000-0000-00000000000a'))
  for (const filtrar of filtros) {
    expect(await datos(filtrar(proyecto.from('libros').select('id')))).toEqual([{ id: 1 }])
    // Read without datos, which would fail on the error wanted here. The refusal may come from the
    // database as missing privilege (42501) or from the server as a bad request (PGRST100).
    expect((await filtrar(alguien.from('libros').select('id'))).error?.code).toMatch(/^(42501|PGRST100)$/)
  }
})

test('embeds relations both ways, told apart by key, column or column name', async () => {
  // Books point to authors twice, as author and as translator, so the name autores alone would not
  // tell which is meant. A relation to one row gives an object or null, one to many rows a list
  // that may be empty.
  expect(
    await datos(
      libros()
        .select(
          `id, autor:autores!libros_autor_id_fkey(nombre, ficha:fichas(biografia)), traductor:autores!traductor_id(nombre),
           seccion_id(nombre, madre_id(nombre)), premios(nombre)`,
        )
        .order('id'),
    ),
  ).toEqual([
    {
      id: 1,
      autor: { nombre: 'Ana', ficha: { biografia: 'Nació en Oaxaca' } },
      traductor: { nombre: 'Beto' },
      seccion_id: { nombre: 'Cocina', madre_id: { nombre: 'Todo' } },
      premios: [{ nombre: 'Oro' }, { nombre: 'Plata' }],
    },
    {
      id: 2,
      autor: { nombre: 'Ana', ficha: { biografia: 'Nació en Oaxaca' } },
      traductor: null,
      seccion_id: { nombre: 'Salsas', madre_id: { nombre: 'Cocina' } },
      premios: [],
    },
    {
      id: 3,
      autor: { nombre: 'Beto', ficha: null },
      traductor: { nombre: 'Caro' },
      seccion_id: null,
      premios: [{ nombre: 'Plata' }],
    },
  ])
  // The same key read from the other end: from a section to those below it, not to its mother.
  expect(await datos(anonimo.from('secciones').select('id, secciones!madre_id(id)').eq('id', 1))).toEqual([
    { id: 1, secciones: [{ id: 2 }] },
  ])
})

test('filters, sorts and limits the embedded side, leaves rows without a partner out, spreads columns', async () => {
  const autores = anonimo.from('autores')
  // Both of Ana's books cost more than 70, and the limit keeps the cheaper one. Beto's only book
  // does not, so the inner join drops him too.
  expect(
    await datos(
      autores
        .select('nombre, libros!autor_id!inner(titulo, libros_premios(premio_id))')
        .gt('libros.precio', 70)
        .order('precio', { referencedTable: 'libros' })
        .limit(1, { referencedTable: 'libros' })
        .limit(1, { referencedTable: 'libros.libros_premios' }),
    ),
  ).toEqual([{ nombre: 'Ana', libros: [{ titulo: 'Salsas, y "más"', libros_premios: [] }] }])
  expect(
    await datos(
      libros().select('id, ...autores!autor_id!inner(autor:nombre, pais)').eq('autores.pais', 'PE'),
    ),
  ).toEqual([{ id: 3, autor: 'Beto', pais: 'PE' }])
  // Spread from many rows, a column becomes a list, even with a single book.
  expect(await datos(autores.select('nombre, ...libros!autor_id(titulo)').eq('id', 2))).toEqual([
    { nombre: 'Beto', titulo: ['Panes'] },
  ])
  // The second select replaces the first. The empty fichas() adds no key to the answer, but gives
  // the filter on fichas a relation to test.
  expect(
    await datos(
      autores
        .select('nombre, libros!autor_id(count)')
        .not('fichas', 'is', null)
        .select('nombre, libros!autor_id(count), fichas()'),
    ),
  ).toEqual([{ nombre: 'Ana', libros: [{ count: 2 }] }])
  // Book 2 has no translator and book 1 costs more than 100; book 3 meets neither condition.
  expect(
    await datos(
      libros().select('id, traductor:traductor_id()').or('traductor.is.null,precio.gt.100').order('id'),
    ),
  ).toEqual([{ id: 1 }, { id: 2 }])
  // The or narrows only the embedded author, which would leave books 1 and 2 with a null one; the
  // last filter removes those rows.
  expect(
    await datos(
      libros()
        .select('id, autor:autor_id(nombre)')
        .or('nombre.eq.Beto,pais.eq.PE', { referencedTable: 'autor' })
        .not('autor', 'is', null),
    ),
  ).toEqual([{ id: 3, autor: { nombre: 'Beto' } }])
})

test('sorts by several columns, nulls, JSON and the one row of a relation', async () => {
  const enOrden = async (consulta: PromiseLike<{ data: unknown; error: unknown }>) =>
    ((await datos(consulta)) as { id: number }[]).map(({ id }) => id)
  // Falling order puts nulls first in PostgreSQL unless told otherwise; here book 3, without a
  // section, must come last.
  expect(
    await enOrden(libros().select('id').order('seccion_id', { ascending: false, nullsFirst: false })),
  ).toEqual([2, 1, 3])
  expect(await enOrden(libros().select('id').order('autor_id').order('precio'))).toEqual([2, 1, 3])
  expect(await enOrden(libros().select('id').order('datos->tapa->>color', { nullsFirst: true }))).toEqual([
    3, 2, 1,
  ])
  // Beto's book comes before Ana's two, which tie on the name and fall back to id.
  expect(
    await enOrden(
      libros()
        .select('id, autores!autor_id(nombre)')
        .order('autores(nombre)', { ascending: false })
        .order('id'),
    ),
  ).toEqual([3, 1, 2])
})

test('pages, counts and ranges', async () => {
  // Returns the number of rows (or the data itself if it is no list), the count and the status. It
  // does not go through datos, because one case expects an error.
  const leer = async (consulta: PromiseLike<{ data: unknown; count: number | null; status: number }>) => {
    const { data, count, status } = await consulta
    return [Array.isArray(data) ? data.length : data, count, status]
  }
  expect(await leer(libros().select('id', { count: 'exact' }).range(0, 1))).toEqual([2, 3, 206])
  expect(await leer(libros().select('*', { count: 'exact', head: true }).eq('estado', 'nuevo'))).toEqual([
    null,
    2,
    200,
  ])
  // The count respects the inner joins: only Ana has a ficha, so it is 2 and not 3.
  expect(
    await leer(
      libros().select('id, fichas:autores!autor_id!inner(fichas!inner())', { count: 'exact' }).limit(1),
    ),
  ).toEqual([1, 2, 206])
  // Without a count the server does not know that row 50 lies behind the end, so it answers with
  // an empty list. With one, the same range is refused.
  expect(await leer(libros().select('id').range(50, 60))).toEqual([0, null, 200])
  expect(await leer(libros().select('id', { count: 'exact' }).range(50, 60))).toEqual([null, null, 416])
  // Here count is an aggregate in the select: one row that holds the number, and no count from the
  // header.
  expect(await leer(libros().select('count'))).toEqual([1, null, 200])
})

test('one object or none, CSV and stripped nulls', async () => {
  expect(await datos(libros().select('id').eq('id', 1).single())).toEqual({ id: 1 })
  expect(await libros().select('id').eq('id', 99).single()).toMatchObject({
    status: 406,
    error: { code: 'PGRST116', details: 'The result contains 0 rows', hint: null },
  })
  // Unlike single, no row at all is a valid answer here.
  expect(await datos(libros().select('id').eq('id', 99).maybeSingle())).toBeNull()
  expect(await datos(libros().select('id, titulo').eq('id', 2).csv())).toBe(
    'id,titulo\n2,"Salsas, y ""más"""',
  )
  // Book 3 has null in datos, so the key itself goes.
  expect(await datos(libros().select('id, datos').eq('id', 3).stripNulls())).toEqual([{ id: 3 }])
})
