/*
 * Calls database functions through the client library and checks what reaches the caller: single
 * values, rows and sets, also filtered and with relations, and calls by GET. The last tests are
 * about functions that write and answer with a refusal, whose work must stay. They all share one
 * library, so each call that writes uses an id of its own.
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

test.each<[string, string, object | undefined, unknown]>([
  ['defaulted argument', 'sumar', { a: 4 }, 5],
  ['overload by names', 'saludar', { nombre: 'Ana', veces: 2 }, 'hola hola Ana'],
  ['set of values', 'pares', { hasta: 6 }, [2, 4, 6]],
  [
    'table',
    'resumen',
    undefined,
    [
      { pais: 'MX', libros: 2 },
      { pais: 'PE', libros: 1 },
    ],
  ],
  ['one row', 'autor_de', { libro: 3 }, { id: 2, nombre: 'Beto', pais: 'PE' }],
  ['the whole body', 'eco', { x: [1, null] }, { x: [1, null] }],
  ['a list', 'contar_ids', { ids: [5, 6], otros: [7] }, 3],
])('returns what the function does: %s', async (_nombre, funcion, argumentos, esperado) => {
  expect(await datos(anonimo.rpc(funcion, argumentos))).toEqual(esperado)
})

// Rows of a function are treated like those of a table: the filters apply to what it returns, and
// the count is that of the filtered rows.
test('filters, chooses from and embeds in the rows of a set', async () => {
  expect(
    await datos(
      anonimo
        .rpc('buscar', { texto: 'a' })
        .select('titulo, autores!autor_id(nombre)')
        .lt('precio', 70)
        .gt('precio', 20)
        .order('titulo')
        .limit(1),
    ),
  ).toEqual([{ titulo: 'Panes', autores: { nombre: 'Beto' } }])
  expect(await anonimo.rpc('buscar', { texto: 'o' }, { count: 'exact' }).eq('id', 1).limit(1)).toMatchObject({
    count: 1,
  })
})

test('by GET, in a transaction that cannot write', async () => {
  expect(await datos(anonimo.rpc('sumar', { a: 1, b: 2 }, { get: true }))).toBe(3)
  // In an address the client writes a list as `{5,6}`, not as JSON, so the server has to read both
  // forms.
  expect(await datos(anonimo.rpc('contar_ids', { ids: [5, 6], otros: [1, 2] }, { get: true }))).toBe(4)
  expect(await datos(anonimo.rpc('buscar', { texto: 'a' }, { get: true }).eq('id', 3).select('id'))).toEqual([
    { id: 3 },
  ])
  // 25006 has an entry of its own for 405; other codes that begin with 25 give 500.
  expect(await anonimo.rpc('anotar', { quien: 50, que: 'no' }, { get: true })).toMatchObject({
    status: 405,
    error: { code: '25006' },
  })
})

test('returning nothing, and refusing with a status of its own while its work stays', async () => {
  expect(await anonimo.rpc('anotar', { quien: 51, que: 'sí' })).toMatchObject({
    status: 204,
    data: null,
    error: null,
  })
  // The function sets the status itself instead of raising an error, so its transaction is kept:
  // the row of 52 is there afterwards.
  expect(await anonimo.rpc('rechazar_y_anotar', { quien: 52 })).toMatchObject({
    status: 429,
    error: { message: 'espera' },
  })
  expect(await datos(anonimo.from('autores').select('nombre').in('id', [51, 52]))).toEqual([
    { nombre: 'sí' },
    { nombre: 'anotado' },
  ])
})

test('nobody takes back what a function wrote by asking for less than its single answer', async () => {
  const anotar = () => anonimo.rpc('rechazar_y_anotar', { quien: 53 })
  // On a table, a `single()` without its one row or a `maxAffected` that is exceeded undoes the
  // write. Here that would let the caller erase what the function noted about him, so such
  // requests are refused with 400. The last one shows that this also holds for a function that
  // only returns a row.
  for (const pedida of [
    anotar().not('valor', 'is', null).single(),
    anotar().limit(0).single(),
    anotar().maxAffected(0),
    anonimo.rpc('autor_de', { libro: 3 }).eq('id', 1).single(),
  ]) {
    expect(await pedida).toMatchObject({ status: 400, error: { code: 'PGRST100' } })
  }
})
