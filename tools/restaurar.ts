/*
 * Restores the copy whose path is the first argument, resolved against the working folder.
 */
import { resolve } from 'node:path'
import { restaurar } from '../server/respaldo/restaurar.ts'
import { encargo } from './encargo.ts'

await encargo(async (ajustes, [copia = '']) => {
  await restaurar(ajustes, resolve(copia))
  console.log('All is there again: npm start')
})
