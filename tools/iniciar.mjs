// Entry of every command. It runs on whatever Node the machine has, installs what is missing, and hands over to
// the Node that the project brings along. Only this file must do without the project's packages.

import { spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { copyFileSync, existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const raiz = dirname(dirname(fileURLToPath(import.meta.url)))
const paquetes = join(raiz, 'node_modules')
const taller = join(raiz, '.paquetes')
const nuevos = join(taller, 'node_modules')
const viejos = join(taller, 'viejos')
const marcaDe = (carpeta) => join(carpeta, '.tavrix-instalado')
const nodeDe = (carpeta) => join(carpeta, 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node')
const node = nodeDe(paquetes)
const huella = createHash('sha256')
  .update(readFileSync(join(raiz, 'package-lock.json')))
  .digest('hex')
const [programa, ...argumentos] = process.argv.slice(2)

if (!programa) {
  console.error(
    'Usage: node tools/iniciar.mjs <program.ts> [arguments], or --traer to fetch the packages for the next start',
  )
  process.exit(2)
}
const soloTraer = programa === '--traer'
// A copy is made beside a server that may still run on the packages of the version before, and also where no new ones can be had.
const acompana =
  /^tools\/(respaldo|borrar)\.ts$/.test(programa) && existsSync(marcaDe(paquetes)) && existsSync(node)
if (!acompana) instalarLoQueFalte()
if (soloTraer) {
  console.log('All packages are there for the next start.')
  process.exit()
}

// The runtime warns of taking out types by one's own call, and not where it does so by itself.
const hijo = spawn(node, ['--disable-warning=ExperimentalWarning', join(raiz, programa), ...argumentos], {
  cwd: raiz,
  stdio: 'inherit',
  // Files are read by the same threads that make pictures and check passwords; the four of the default are few.
  env: { UV_THREADPOOL_SIZE: '8', ...process.env },
})
// The terminal tells the whole group of an interruption; this process only waits until the program has ended.
process.on('SIGINT', () => {})
process.on('SIGTERM', () => hijo.kill('SIGTERM'))
// npm's shell ends without a word to its children: the program would go on alone and keep the port.
const padre = process.ppid
setInterval(() => process.ppid !== padre && hijo.kill('SIGTERM'), 500).unref()
hijo.on('exit', (codigo, senal) => process.exit(codigo ?? (senal === 'SIGINT' ? 0 : 1)))

/** Whether the packages in `carpeta` are all there, and those of this version. */
function completos(carpeta) {
  const marca = marcaDe(carpeta)
  return existsSync(nodeDe(carpeta)) && existsSync(marca) && readFileSync(marca, 'utf8') === huella
}

/** Fetches the packages beside those that are there: whoever cannot get new ones goes on with the version that he has. */
function instalarLoQueFalte() {
  if (completos(paquetes)) return
  if (!completos(nuevos)) traer()
  if (soloTraer) return
  rmSync(viejos, { recursive: true, force: true })
  if (existsSync(paquetes)) renameSync(paquetes, viejos)
  renameSync(nuevos, paquetes)
  rmSync(taller, { recursive: true, force: true })
}

function traer() {
  console.log('Fetching the packages (once; a minute or two) …')
  rmSync(nuevos, { recursive: true, force: true })
  mkdirSync(taller, { recursive: true })
  for (const archivo of ['package.json', 'package-lock.json', '.npmrc']) {
    if (existsSync(join(raiz, archivo))) copyFileSync(join(raiz, archivo), join(taller, archivo))
  }
  const npm = spawnSync('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: taller,
    encoding: 'utf8',
    shell: process.platform === 'win32',
    // The videos' library would fetch a program that nobody here uses, from a place that nobody has checked.
    env: { ...process.env, SKIP_FFMPEG: 'true' },
  })
  if (npm.status !== 0) {
    console.error(npm.stdout ?? '', npm.stderr ?? npm.error?.message ?? '')
    console.error('The packages could not be installed. Is this machine connected to the network?')
    if (existsSync(paquetes)) console.error('Those of the version before are still there, and serve it.')
    process.exit(1)
  }
  // npm reports success also when it was told to run no install scripts, or when a download ended halfway.
  if (spawnSync(nodeDe(nuevos), ['--version']).status !== 0) {
    console.error('The packages are incomplete: run "npm config set ignore-scripts false" and try again.')
    process.exit(1)
  }
  writeFileSync(marcaDe(nuevos), huella)
}
