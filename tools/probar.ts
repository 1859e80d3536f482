import { spawn } from 'node:child_process'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { leerAjustes } from '../server/ajustes.ts'
import { leerOCrearClaves } from '../server/claves.ts'
import { encontrarOInstalarChromium } from './chromium.ts'
import { construirCliente } from './construir.ts'

interface Resultado {
  readonly pasadas: number
  readonly falladas: number
}

const informes = await mkdtemp(join(tmpdir(), 'tavrix-informes-'))
const resultados: Resultado[] = []

try {
  resultados.push(
    ...(await Promise.all([
      revisar('Types of the server and its tools', 'typescript/bin/tsc', ['-p', 'tsconfig.node.json']),
      revisar('Types of the client', 'typescript/bin/tsc', ['-p', 'tsconfig.web.json']),
      revisar("Types of the register's own pages", 'typescript/bin/tsc', ['-p', 'tsconfig.caja.json']),
      revisar('Lint and format', '@biomejs/biome/bin/biome', ['check', '--error-on-warnings', '.']),
      revisarTipos(),
    ])),
  )
  resultados.push(await pruebasDeUnidad())
  resultados.push(await recorridos())
} finally {
  await rm(informes, { recursive: true, force: true })
}

const pasadas = resultados.reduce((suma, resultado) => suma + resultado.pasadas, 0)
const falladas = resultados.reduce((suma, resultado) => suma + resultado.falladas, 0)
console.log(`\n${pasadas} passed, ${falladas} failed`)
process.exitCode = falladas === 0 ? 0 : 1

/** A check that says nothing when it passes. */
async function revisar(titulo: string, guion: string, argumentos: readonly string[]): Promise<Resultado> {
  const { codigo, salida } = await correr([`node_modules/${guion}`, ...argumentos], { callado: true })
  console.log(`${codigo === 0 ? '✓' : '✗'} ${titulo}`)
  if (codigo !== 0) console.log(salida)
  return codigo === 0 ? { pasadas: 1, falladas: 0 } : { pasadas: 0, falladas: 1 }
}

function revisarTipos(): Promise<Resultado> {
  return revisar('The typed schema matches the migrations', '../tools/tipos.ts', ['--check'])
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
    return { pasadas: 0, falladas: 1 }
  }
  const { carpetaDatos, carpetaCliente } = leerAjustes(process.env)
  const { publica } = await leerOCrearClaves(carpetaDatos)
  await construirCliente({ direccion: '', clavePublica: publica, destino: carpetaCliente })

  const informe = join(informes, 'recorridos.json')
  const { codigo } = await correr(['node_modules/@playwright/test/cli.js', 'test', '--reporter=list,json'], {
    entorno: { CHROMIUM: chromium, PLAYWRIGHT_JSON_OUTPUT_FILE: informe },
  })
  const total = await leerInforme<{ stats: { expected: number; unexpected: number; flaky: number } }>(informe)
  return contar(codigo, total && total.stats.expected + total.stats.flaky, total?.stats.unexpected)
}

/** A run that failed without a failed test (a crash, a file that does not load) counts as one failure. */
function contar(codigo: number, pasadas = 0, falladas = 0): Resultado {
  return { pasadas, falladas: codigo !== 0 && falladas === 0 ? 1 : falladas }
}

async function leerInforme<Informe>(archivo: string): Promise<Informe | undefined> {
  const texto = await readFile(archivo, 'utf8').catch(() => null)
  return texto === null ? undefined : (JSON.parse(texto) as Informe)
}

interface OpcionesDeCorrida {
  readonly callado?: boolean
  readonly entorno?: Readonly<Record<string, string>>
}

function correr(
  argumentos: readonly string[],
  { callado = false, entorno = {} }: OpcionesDeCorrida = {},
): Promise<{ codigo: number; salida: string }> {
  return new Promise((resolver) => {
    const proceso = spawn(process.execPath, argumentos, {
      env: { ...process.env, ...entorno },
      stdio: ['ignore', callado ? 'pipe' : 'inherit', callado ? 'pipe' : 'inherit'],
    })
    let salida = ''
    proceso.stdout?.on('data', (trozo) => {
      salida += trozo
    })
    proceso.stderr?.on('data', (trozo) => {
      salida += trozo
    })
    proceso.on('close', (codigo) => resolver({ codigo: codigo ?? 1, salida }))
  })
}
