import { spawnSync } from 'node:child_process'
import { relative } from 'node:path'
import { respaldar } from '../server/respaldo/respaldar.ts'
import { encargo } from './encargo.ts'

await encargo(async (ajustes) => {
  const { stdout } = spawnSync('git', ['rev-parse', '--short', 'HEAD'], { encoding: 'utf8' })
  const copia = relative('.', await respaldar(ajustes, ajustes.carpetaRespaldos, stdout?.trim() ?? ''))
  console.log(`The copy stands in ${copia}. To open it: npm run restaurar ${copia}`)
})
