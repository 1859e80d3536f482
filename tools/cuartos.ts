import { glob, readFile } from 'node:fs/promises'

// The rooms of web/ use only those before them: in a circle none could be changed by itself. What two rooms need of each
// other moves to one before both.

const ORDEN = [
  'ui',
  'core',
  'payments',
  'printing',
  'menu',
  'site',
  'ordering',
  'pos',
  'finance',
  'inventory',
  'kitchen',
  'service',
  'reports',
  'admin',
  'builder',
  'platform',
  'app',
]

const IMPORTADO = /'@\/([^/']+)\/[^']*'/g

for await (const archivo of glob('web/*/**/*.{ts,tsx}')) {
  const cuarto = archivo.split(/[\\/]/)[1] ?? ''
  const texto = await readFile(archivo, 'utf8')
  const ofrecen = ORDEN.slice(0, ORDEN.indexOf(cuarto) + 1)
  for (const [modulo, usado = ''] of texto.matchAll(IMPORTADO)) {
    if (ofrecen.includes(usado)) continue
    console.error(
      `${archivo} takes ${modulo}, a room that does not come before ${cuarto} in tools/cuartos.ts`,
    )
    process.exitCode = 1
  }
}
