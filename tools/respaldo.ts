/*
 * Makes a backup and prints where it stands. Without an argument it copies everything and prints
 * the command that restores the copy; with a slug it finds that restaurant's id in the database
 * and copies its data to a destination named after the slug and the present time.
 */
import { join, relative } from 'node:path'
import { abrirBaseDe } from '../server/respaldo/abrirBaseDe.ts'
import { nombreDe, respaldar } from '../server/respaldo/respaldar.ts'
import { buscarRestaurante } from '../server/restaurantes/buscarRestaurantes.ts'
import { copiarRestaurante } from '../server/restaurantes/copiarRestaurante.ts'
import { encargo } from './encargo.ts'
import { leerVersion } from './versionDeDatos.ts'

// Copies the whole installation; with the address of a restaurant, what is that one's, for its owner to keep.

await encargo(async (ajustes, [slug]) => {
  if (slug) {
    // Disposed of when this block ends, also if the search or the copy throws.
    await using abierta = await abrirBaseDe(ajustes)
    const { id } = await buscarRestaurante(abierta.base, slug)
    const destino = join(ajustes.carpetaRespaldos, `${slug}_${nombreDe(new Date())}`)
    await copiarRestaurante(abierta.base, ajustes.carpetaDatos, id, destino)
    // Returning here keeps the copy of the whole installation from following.
    return console.log(`The restaurant's data stands in ${relative('.', destino)}.`)
  }
  const version = await leerVersion(ajustes.carpetaDatos)
  const copia = relative('.', await respaldar(ajustes, ajustes.carpetaRespaldos, version))
  console.log(`The copy stands in ${copia}. To open it: npm run restaurar ${copia}`)
})
