import { type ChildProcess, spawn } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import type { OpcionesDeVentana } from '../Cascaron.ts'
import { Conexion } from './Conexion.ts'

export interface Navegador {
  readonly ejecutable: string
  /** Starts the browser without a window on the screen. */
  readonly oculto?: boolean
  readonly argumentos?: readonly string[]
}

/** Starts a browser that shows nothing but one window without a bar, still empty. */
export function lanzar(
  { ejecutable, oculto = false, argumentos = [] }: Navegador,
  perfil: string,
  { titulo, ancho, alto }: OpcionesDeVentana,
): { proceso: ChildProcess; conexion: Conexion } {
  const proceso = spawn(
    ejecutable,
    [
      `--app=data:text/html,<title>${titulo}</title>`,
      `--window-size=${ancho},${alto}`,
      `--user-data-dir=${perfil}`,
      '--remote-debugging-pipe',
      '--no-first-run',
      '--no-default-browser-check',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      '--disable-quic',
      '--password-store=basic',
      '--disable-features=Translate',
      '--lang=es-MX',
      ...(oculto ? ['--headless=new', '--disable-gpu'] : []),
      // Browsers refuse to start as root with their own protection on.
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      ...argumentos,
    ],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] },
  )
  const [, , , ida, vuelta] = proceso.stdio
  return { proceso, conexion: new Conexion(ida as Writable, vuelta as Readable) }
}
