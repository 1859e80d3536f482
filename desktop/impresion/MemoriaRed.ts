import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { escribirEntero } from '../sistema/escribirEntero.ts'
import type { DestinoRed } from './DestinoRed.ts'

interface Recuerdos {
  /** The MAC address last seen where a job for this destination came out. */
  readonly macs: Record<string, string>
  /** Where the printer of this destination answers now, if not where it is configured. */
  readonly movidas: Record<string, string>
}

const ARCHIVO = 'impresoras-red.json'

/** What the register knows about its network printers, by "<host>:<port>" as they are configured. */
export class MemoriaRed {
  readonly #archivo: string | null
  #leidos: Recuerdos | undefined

  /** Without a folder the memory lasts as long as the process. */
  constructor(carpeta: string | null) {
    this.#archivo = carpeta ? join(carpeta, ARCHIVO) : null
  }

  macDe(destino: DestinoRed): string | undefined {
    return this.#recuerdos().macs[claveRed(destino)]
  }

  recordarMac(destino: DestinoRed, mac: string): void {
    if (this.macDe(destino) === mac) return
    this.#recuerdos().macs[claveRed(destino)] = mac
    this.#guardarMemoria()
  }

  movidaA(destino: DestinoRed): string | undefined {
    return this.#recuerdos().movidas[claveRed(destino)]
  }

  recordarLugar(destino: DestinoRed, host: string): void {
    const { movidas } = this.#recuerdos()
    if (host === destino.host) delete movidas[claveRed(destino)]
    else movidas[claveRed(destino)] = host
    this.#guardarMemoria()
  }

  #recuerdos(): Recuerdos {
    this.#leidos ??= leerMemoria(this.#archivo)
    return this.#leidos
  }

  #guardarMemoria(): void {
    if (!this.#archivo) return
    try {
      escribirEntero(this.#archivo, JSON.stringify(this.#leidos, null, 2))
    } catch (causa) {
      console.error(`[caja] No se pudo guardar ${ARCHIVO}:`, causa)
    }
  }
}

export const claveRed = ({ host, port }: DestinoRed): string => `${host}:${port}`

function leerMemoria(archivo: string | null): Recuerdos {
  let guardado: unknown = null
  try {
    if (archivo) guardado = JSON.parse(readFileSync(archivo, 'utf8'))
  } catch {
    // Missing or damaged: the printers are learnt anew as they print.
  }
  const { macs, movidas } = Object(guardado) as Partial<Record<keyof Recuerdos, unknown>>
  return { macs: soloTextos(macs), movidas: soloTextos(movidas) }
}

const soloTextos = (mapa: unknown): Record<string, string> =>
  Object.fromEntries(
    Object.entries(Object(mapa)).filter(
      (entrada): entrada is [string, string] => typeof entrada[1] === 'string',
    ),
  )
