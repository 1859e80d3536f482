import { spawnSync } from 'node:child_process'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

const versionDeAqui = (): string =>
  spawnSync('git', ['rev-parse', '--short', 'HEAD'], { encoding: 'utf8' }).stdout?.trim() ?? ''

/** Notes beside the data which version serves them: after a pull the sources here are another one until it starts anew. */
export const anotarVersion = (carpetaDatos: string): Promise<void> =>
  writeFile(join(carpetaDatos, 'version'), versionDeAqui())

/** The version that served these data last, to which a copy of them leads back. */
export const leerVersion = (carpetaDatos: string): Promise<string> =>
  readFile(join(carpetaDatos, 'version'), 'utf8').catch(versionDeAqui)
