// Entry of every command. It runs on whatever Node the machine has, installs what is missing, and hands over to
// the Node that the project brings along. Only this file must do without the project's packages.

import { spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const raiz = dirname(dirname(fileURLToPath(import.meta.url)))
const marca = join(raiz, 'node_modules', '.tavrix-instalado')
const node = join(raiz, 'node_modules', 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node')
const [programa, ...argumentos] = process.argv.slice(2)

if (!programa) {
  console.error('Usage: node tools/iniciar.mjs <program.ts> [arguments]')
  process.exit(2)
}
instalarLoQueFalte()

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

function instalarLoQueFalte() {
  const huella = createHash('sha256')
    .update(readFileSync(join(raiz, 'package-lock.json')))
    .digest('hex')
  if (existsSync(marca) && readFileSync(marca, 'utf8') === huella && existsSync(node)) return
  console.log('Installing the packages (once; a minute or two) …')
  // An installation that is cut off from here on must not pass for the one before it.
  rmSync(marca, { force: true })
  const npm = spawnSync('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: raiz,
    encoding: 'utf8',
    shell: process.platform === 'win32',
    // The videos' library would fetch a program that nobody here uses, from a place that nobody has checked.
    env: { ...process.env, SKIP_FFMPEG: 'true' },
  })
  if (npm.status !== 0) {
    console.error(npm.stdout ?? '', npm.stderr ?? npm.error?.message ?? '')
    console.error('The packages could not be installed. Is this machine connected to the network?')
    process.exit(1)
  }
  // npm reports success also when it was told to run no install scripts, or when a download ended halfway.
  if (spawnSync(node, ['--version']).status !== 0) {
    console.error(
      'The packages are incomplete: delete the folder node_modules, run "npm config set ignore-scripts false" and try again.',
    )
    process.exit(1)
  }
  writeFileSync(marca, huella)
}
