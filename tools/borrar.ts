import { once } from 'node:events'
import { createInterface } from 'node:readline/promises'
import { abrirBaseDe } from '../server/respaldo/abrirBaseDe.ts'
import { borrarDemo, borrarRestaurante } from '../server/restaurantes/borrarRestaurante.ts'
import { buscarDemo, buscarRestaurante } from '../server/restaurantes/buscarRestaurantes.ts'
import { encargo } from './encargo.ts'

// Deletes a restaurant, named by its address, for good; with "demo" all that the demo came with.

await encargo(async (ajustes, [slug = '']) => {
  await using abierta = await abrirBaseDe(ajustes)
  const { base } = abierta
  const demo = slug === 'demo' ? await buscarDemo(base, ajustes.carpetaSupabase) : []
  const restaurantes = demo.length > 0 ? demo : [await buscarRestaurante(base, slug)]
  console.log('To be deleted, with orders, books, customers, photos and accounts:\n')
  for (const { slug, nombre, pedidos } of restaurantes) console.log(`  ${slug}  ${nombre}, ${pedidos} orders`)

  const terminal = createInterface({ input: process.stdin, output: process.stdout })
  // Without a terminal there is no answer, and the question would wait for it for good.
  const callado = once(terminal, 'close').then(() => '')
  const escrito = await Promise.race([
    terminal.question(`\nIt cannot be undone. Type ${slug} to go on: `),
    callado,
  ])
  terminal.close()
  if (escrito.trim() !== slug) return console.log('Nothing was deleted.')

  if (demo.length > 0) await borrarDemo(base, ajustes)
  else for (const { id } of restaurantes) await borrarRestaurante(base, ajustes.carpetaDatos, id)
  console.log('Deleted. Copies that npm run respaldo made before still hold it.')
})
