import { setPriority } from 'node:os'
import { basename } from 'node:path'
import type { Recado } from './aparte.ts'
import { prepararModulos } from './modulos.ts'

// Runs in a process of its own: has a module of the project read one file, answers and ends.

// The tills next door come first.
setPriority(10)
process.on('disconnect', () => process.exit(1))
process.once('message', async ({ modulo, datos, fuentes }: Recado) => {
  prepararModulos(fuentes)
  const { [basename(modulo, '.ts')]: hacer } = await import(modulo)
  process.send?.(await hacer(datos), () => process.exit(0))
})
