import { spawnSync } from 'node:child_process'
import { readFile, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { armarApp } from '../desktop/empaquetar/armarApp.ts'
import { configuracionDelInstalador } from '../desktop/empaquetar/configuracionDelInstalador.ts'
import { ajustesDeAqui } from './ajustesDeAqui.ts'
import { construirCliente } from './construir.ts'

// Builds the installer of the cash-register app for Windows.

const EMPAQUETADOR = 'electron-builder@26.18.1'

ajustesDeAqui()
const { VITE_SUPABASE_URL, VITE_SUPABASE_PUBLISHABLE_KEY, TAVRIX_EDITOR } = process.env
if (!VITE_SUPABASE_URL || !VITE_SUPABASE_PUBLISHABLE_KEY || !TAVRIX_EDITOR) {
  console.error(`The installer needs the backend's address and key, with which it builds its copy of the client, and the
publisher's name as it stands in the certificate that signs it:

  VITE_SUPABASE_URL=https://… VITE_SUPABASE_PUBLISHABLE_KEY=… TAVRIX_EDITOR="Tavrix SA de CV" npm run instalador`)
  process.exit(2)
}

const taller = resolve('.instalador')
const app = join(taller, 'app')
await armarApp(app)
await construirCliente({
  direccion: VITE_SUPABASE_URL,
  clavePublica: VITE_SUPABASE_PUBLISHABLE_KEY,
  destino: join(app, 'dist'),
})
const { version } = JSON.parse(await readFile('node_modules/electron/package.json', 'utf8'))
const configuracion = join(taller, 'configuracion.json')
await writeFile(
  configuracion,
  JSON.stringify(configuracionDelInstalador({ electron: version, editor: TAVRIX_EDITOR, salida: taller })),
)
const { status } = spawnSync(
  'npx',
  ['--yes', EMPAQUETADOR, '--win', '--publish=never', `--projectDir=${app}`, `--config=${configuracion}`],
  { stdio: 'inherit', shell: process.platform === 'win32' },
)
process.exit(status ?? 1)
