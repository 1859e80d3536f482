/*
 * Runs all checks and tests, or only the test files that are named on the command line, and turns
 * the outcome into one exit code. In the full run the static checks and the unit tests go side by
 * side while the build for the browser journeys is under way; the journeys follow when all of
 * these have ended. The test runners write JSON reports into a temporary folder, from which the
 * counts are read, summed and printed. That folder is removed even when a part throws.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { encontrarOInstalarChromium } from './chromium.ts'
import { correr } from './correr.ts'
import { revisar } from './revisiones.ts'

interface Resultado {
  readonly pasadas: number
  readonly falladas: number
}

// `npm test -- <file> …` runs these alone.
const nombrados = process.argv.slice(2)
// Exits here, before the folder for the reports is made, so nothing of the full run below takes
// place.
if (nombrados.length > 0) process.exit(await soloEstos(nombrados))

const informes = await mkdtemp(join(tmpdir(), 'tavrix-informes-'))
const resultados: Resultado[] = []

try {
  // The checks soon leave most cores idle, and unit tests bear a busy machine. Browsers don't: the journeys run alone.
  const construido = correr(['server/pruebas/construirParaRecorridos.ts'])
  resultados.push(...(await Promise.all([revisar(), pruebasDeUnidad()])))
  await construido
  resultados.push(await recorridos())
} finally {
  await rm(informes, { recursive: true, force: true })
}

const pasadas = resultados.reduce((suma, resultado) => suma + resultado.pasadas, 0)
const falladas = resultados.reduce((suma, resultado) => suma + resultado.falladas, 0)
console.log(`\n${pasadas} passed, ${falladas} failed`)
process.exitCode = falladas === 0 ? 0 : 1

async function soloEstos(archivos: readonly string[]): Promise<number> {
  // A path with `e2e` anywhere in it goes to Playwright and the others to Vitest. The defaults are
  // needed because groupBy leaves out a group without members.
  const { recorridos = [], pruebas = [] } = Object.groupBy(archivos, (archivo) =>
    archivo.includes('e2e') ? 'recorridos' : 'pruebas',
  )
  // An empty group gives no command at all, since either runner, started without file names, would
  // run its whole suite.
  const ordenes = [
    ...(pruebas.length > 0 ? [['node_modules/vitest/vitest.mjs', 'run', ...pruebas]] : []),
    ...(recorridos.length > 0 ? [['node_modules/@playwright/test/cli.js', 'test', ...recorridos]] : []),
  ]
  let fallo = 0
  // Once a run has failed, `||=` no longer evaluates its right side: if Vitest ends with 1,
  // Playwright isn't started and 1 is the result.
  for (const orden of ordenes) fallo ||= (await correr(orden)).codigo
  return fallo
}

async function pruebasDeUnidad(): Promise<Resultado> {
  const informe = join(informes, 'unidad.json')
  const { codigo } = await correr([
    'node_modules/vitest/vitest.mjs',
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${informe}`,
  ])
  const total = await leerInforme<{ numPassedTests: number; numFailedTests: number }>(informe)
  return contar(codigo, total?.numPassedTests, total?.numFailedTests)
}

async function recorridos(): Promise<Resultado> {
  const chromium = encontrarOInstalarChromium()
  if (!chromium) {
    console.error(
      'No browser was found and none could be installed: install Chromium, or name one in CHROMIUM.',
    )
    // Counted as one failure, so that a machine without a browser doesn't end with exit code 0.
    return { pasadas: 0, falladas: 1 }
  }
  const informe = join(informes, 'recorridos.json')
  const { codigo } = await correr(['node_modules/@playwright/test/cli.js', 'test', '--reporter=list,json'], {
    entorno: { CHROMIUM: chromium, PLAYWRIGHT_JSON_OUTPUT_FILE: informe },
  })
  const total = await leerInforme<{ stats: { expected: number; unexpected: number; flaky: number } }>(informe)
  // A flaky test passed on a later try and counts as passed: 40 expected, 2 flaky and 1 unexpected
  // give 42 passed and 1 failed. Without a report both counts are undefined and `contar` takes 0.
  return contar(codigo, total && total.stats.expected + total.stats.flaky, total?.stats.unexpected)
}

/** A run that failed without a failed test (a crash, a file that does not load) counts as one failure. */
function contar(codigo: number, pasadas = 0, falladas = 0): Resultado {
  return { pasadas, falladas: codigo !== 0 && falladas === 0 ? 1 : falladas }
}

async function leerInforme<Informe>(archivo: string): Promise<Informe | undefined> {
  // A runner that crashed may leave no report. That gives undefined here, and the exit code alone
  // then decides in `contar`; a report that is not valid JSON still throws.
  const texto = await readFile(archivo, 'utf8').catch(() => null)
  return texto === null ? undefined : (JSON.parse(texto) as Informe)
}
