/*
 * Writes through the client library and compares what comes back and what stays in the tables:
 * inserts, upserts, updates and deletes, their counts, and the rights and row policies of whoever
 * asks. All tests work on one library that is opened once, and nothing is cleaned up between them.
 * New authors therefore take ids of their own, from 10 and from 20 on, which a later test must not
 * use again.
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

test('inserts one or many rows and returns them with their relations', async () => {
  const libros = anonimo.from('libros')
  expect(await libros.insert({ titulo: 'Caldos', autor_id: 3 })).toMatchObject({ status: 201, data: null })
  expect(
    await datos(
      libros
        .insert({ titulo: 'Atoles', autor_id: 3 })
        .select('titulo, precio, autores!autor_id(nombre)')
        .single(),
    ),
  ).toEqual({ titulo: 'Atoles', precio: 10, autores: { nombre: 'Caro' } })
  // With `defaultToNull: false` a column that one row lacks gets its default, here the price of
  // 10. Without it, as in the insert after this one, the gap is filled with null, which the column
  // refuses with 23502.
  expect(
    await datos(
      libros
        .insert(
          [
            { titulo: 'Uno', autor_id: 3, precio: 5 },
            { titulo: 'Dos', autor_id: 3 },
          ],
          { defaultToNull: false },
        )
        .select('titulo, precio'),
    ),
  ).toEqual([
    { titulo: 'Uno', precio: 5 },
    { titulo: 'Dos', precio: 10 },
  ])
  expect(
    (
      await libros.insert([
        { titulo: 'Tres', autor_id: 3, precio: 5 },
        { titulo: 'Cuatro', autor_id: 3 },
      ])
    ).error,
  ).toMatchObject({ code: '23502' })
  // The text has to come back with its names in the order they were sent and without spaces. On a
  // way through `jsonb` it would turn into `{"a": [2], "b": 1}`.
  expect(
    await datos(
      libros
        .insert({ titulo: 'Doc', autor_id: 3, pagina: { b: 1, a: [2] } })
        .select('pagina::text')
        .single(),
    ),
  ).toEqual({ pagina: '{"b":1,"a":[2]}' })
})

// The books of an author are a list, unlike the one author of a book, which the insert above may
// return.
test('puts no lists together while others wait for the written rows', async () => {
  const { error } = await anonimo
    .from('autores')
    .update({ nombre: 'Caro' })
    .eq('id', 3)
    .select('libros!autor_id(titulo)')
  expect(error).toMatchObject({ code: 'PGRST100', message: expect.stringContaining('what is written') })
})

test('tells the address of a new row when only the headers are wanted', async () => {
  const respuesta = await fetch(`${servidor.url}/rest/v1/libros_premios`, {
    method: 'POST',
    headers: { apikey: servidor.claves.publica, prefer: 'return=headers-only' },
    body: '{"libro_id": 2, "premio_id": 1}',
  })
  // The key of this table has two columns, and the address needs both to name a single row.
  expect(respuesta.headers.get('location')).toBe('/libros_premios?libro_id=eq.2&premio_id=eq.1')
})

test('upserts by primary key or named columns, or leaves what exists', async () => {
  const autores = anonimo.from('autores')
  expect(await datos(autores.upsert({ id: 10, nombre: 'Dora' }).select())).toEqual([
    { id: 10, nombre: 'Dora', pais: null },
  ])
  expect(await datos(autores.upsert({ id: 10, nombre: 'Dora', pais: 'CL' }).select())).toEqual([
    { id: 10, nombre: 'Dora', pais: 'CL' },
  ])
  // Dora exists since the upserts above, under id 10. Her new row is left out and not returned
  // either, so only Eva's id comes back.
  expect(
    await datos(
      autores
        .upsert(
          [
            { id: 11, nombre: 'Dora' },
            { id: 12, nombre: 'Eva' },
          ],
          { onConflict: 'nombre', ignoreDuplicates: true },
        )
        .select('id'),
    ),
  ).toEqual([{ id: 12 }])
})

test('updates and deletes what the filters name, and refuses to do so without any', async () => {
  const autores = anonimo.from('autores')
  await autores.insert([
    { id: 20, nombre: 'T' },
    { id: 21, nombre: 'U' },
  ])
  // Counts on all other authors having ids below 20.
  expect(await autores.update({ pais: 'AR' }, { count: 'exact' }).gte('id', 20)).toMatchObject({
    status: 204,
    count: 2,
  })
  // The update takes away the very value it filters by. The row must be returned all the same, so
  // the filter may choose the rows to write, but not be applied again to the written ones.
  expect(
    await datos(autores.update({ pais: null }).eq('id', 20).eq('pais', 'AR').select('id, pais')),
  ).toEqual([{ id: 20, pais: null }])
  expect(await datos(autores.update({ pais: 'X' }).eq('id', 999).select())).toEqual([])
  expect(await datos(autores.delete().in('id', [20, 21]).select('id'))).toEqual([{ id: 20 }, { id: 21 }])
  expect(await autores.update({ pais: 'X' }, { count: 'exact' }).eq('id', 999)).toMatchObject({
    status: 204,
    count: 0,
  })
  // An empty list is a valid insert of no rows, whereas a delete or update without a filter is
  // refused, since it would reach the whole table.
  expect(await autores.insert([])).toMatchObject({ status: 201, error: null })
  expect((await autores.delete()).error).toMatchObject({ code: '21000' })
  expect((await autores.update({ pais: 'X' })).error).toMatchObject({ code: '21000' })
})

test('a refused answer undoes the write', async () => {
  const autores = anonimo.from('autores')
  // Both updates reach several authors and are refused only after the write, for returning more
  // than one row or for changing more than one. That no author has `X` at the end shows that they
  // were undone; the updates to `X` in the test above reached none.
  expect(await autores.update({ pais: 'X' }).gt('id', 0).select().single()).toMatchObject({ status: 406 })
  expect(await autores.update({ pais: 'X' }).gt('id', 0).maxAffected(1)).toMatchObject({
    status: 400,
    error: { code: 'PGRST124' },
  })
  expect(await datos(autores.select('id').eq('pais', 'X'))).toEqual([])
})

test('needs no right to read for a write that returns nothing', async () => {
  const sobres = anonimo.from('sobres')
  // Visitors may write `secreto` and read `id`, but not read `secreto`. An insert that read its
  // whole row back without being asked to would fail here, as the last select does.
  expect(await sobres.insert({ id: 1, secreto: 's' })).toMatchObject({ status: 201, error: null })
  expect(await datos(sobres.insert({ id: 2, secreto: 's' }).select('id'))).toEqual([{ id: 2 }])
  expect(await datos(sobres.select('id'))).toEqual([{ id: 1 }, { id: 2 }])
  expect(await sobres.select()).toMatchObject({ status: 401, error: { code: '42501' } })
})

test('row policies see who asks', async () => {
  const ana = servidor.cliente(await servidor.token('00000000-0000-0000-0000-00000000000a'))
  const beto = servidor.cliente(await servidor.token('00000000-0000-0000-0000-00000000000b'))
  await ana.from('diario').insert({ id: 1, texto: 'mío' })
  expect(await datos(ana.from('diario').select('texto'))).toEqual([{ texto: 'mío' }])
  expect(await datos(beto.from('diario').select('texto'))).toEqual([])
  // A policy hides rows without an error, so a visitor gets an empty list. Writing a row in
  // somebody else's name is an error, and it is 403 because Beto is signed in.
  expect(await datos(anonimo.from('diario').select('texto'))).toEqual([])
  expect(
    await beto.from('diario').insert({ id: 2, dueno: '00000000-0000-0000-0000-00000000000a', texto: 'x' }),
  ).toMatchObject({ status: 403, error: { code: '42501' } })
})
