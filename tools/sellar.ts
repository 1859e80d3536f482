/*
 * Compares the hashes of the migration scripts with the sealed ones. With --check it only reports,
 * and a script without a seal counts as a fault too; otherwise it adds the new seals, provided
 * that nothing is wrong. Each fault is printed, and a single one makes the exit code 1.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { leerAjustes } from '../server/ajustes.ts'
import { leerAnteriores, leerGuiones } from '../server/database/migraciones.ts'
import { leerSellados } from './leerSellados.ts'
import { revisarSellos, type Sellos } from './sellos.ts'

// Notes which scripts restaurants' databases are made with; with --check it tells which of them have changed since.

const lista = new URL('sellos.json', import.meta.url)

const sellos = leerSellados()
const { carpetaSupabase } = leerAjustes(process.env)
const guiones = [...(await leerGuiones(carpetaSupabase)), ...(await leerAnteriores(carpetaSupabase))]
const { faltas, nuevos } = revisarSellos(sellos, guiones)

if (process.argv.includes('--check')) {
  const puestos: Sellos = JSON.parse(await readFile(lista, 'utf8'))
  for (const [archivo, huella] of Object.entries(nuevos)) {
    if (puestos[archivo] !== huella) faltas.push(`${archivo} is new: once it is final, npm run sellar`)
  }
} else if (faltas.length === 0) {
  // `nuevos` holds only names that `sellos` lacks, so no existing seal is replaced here.
  await writeFile(lista, `${JSON.stringify({ ...sellos, ...nuevos }, null, 2)}\n`)
}
for (const falta of faltas) console.error(falta)
process.exitCode = faltas.length === 0 ? 0 : 1
