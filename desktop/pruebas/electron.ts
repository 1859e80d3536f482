// Stands in for the shell's own program, of which only the types are here: enough of it for the installed app to start
// on what looks like Windows. Loaded before the app, it takes the place of `electron` and prints what it is told.

import { createHash } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { registerHooks } from 'node:module'
import { PassThrough } from 'node:stream'

registerHooks({
  resolve: (nombre, contexto, seguir) =>
    nombre === 'electron' ? { url: import.meta.url, shortCircuit: true } : seguir(nombre, contexto),
})
const carpeta = process.cwd()
Object.defineProperty(process, 'platform', { value: 'win32' })
Object.assign(process, { resourcesPath: carpeta })

// The first look for an update is not waited for.
const esperar = globalThis.setTimeout
Object.assign(globalThis, {
  setTimeout: (accion: () => void, ms?: number) => esperar(accion, ms === 20_000 ? 0 : ms),
})

const nada = () => {}

export const app = Object.assign(new EventEmitter(), {
  isPackaged: true,
  getVersion: () => '1.0.3',
  getName: () => 'Tavrix Caja',
  getPath: () => carpeta,
  setPath: nada,
  whenReady: () => Promise.resolve(),
})

export class BrowserWindow {
  /** The app runs for as long as it has one. */
  readonly abierta = setInterval(nada, 1000)
  readonly webContents = Object.assign(new EventEmitter(), { setWindowOpenHandler: nada, send: console.log })
  isDestroyed = () => false
  loadFile = async (ruta: string) => console.log('shows', ruta)
}

/** A download folder in strange hands: all is as it should be, but for who made the program. */
const PROGRAMA = 'of a stranger'
const sha512 = createHash('sha512').update(PROGRAMA).digest('base64')
const FUENTE = JSON.stringify({ version: '9.9.9', files: [{ url: 'Caja.exe', sha512 }] })

export const net = {
  request({ hostname, path = '' }: { readonly hostname?: string; readonly path?: string }) {
    console.log('asks', hostname)
    const respuesta = Object.assign(new PassThrough(), { statusCode: 200, headers: {} })
    const peticion = Object.assign(new PassThrough(), { abort: nada })
    setImmediate(() => {
      peticion.emit('response', respuesta)
      respuesta.end(path.includes('latest.yml') ? FUENTE : PROGRAMA)
    })
    return peticion
  },
}

export const ipcMain = Object.assign(new EventEmitter(), { handle: nada })
export const Menu = { buildFromTemplate: nada, setApplicationMenu: nada }
export const protocol = { handle: nada }
export const session = {
  defaultSession: { setPermissionRequestHandler: nada, setPermissionCheckHandler: nada },
  fromPartition: nada,
}
export const dialog = {}
export const shell = {}
