import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { ConfigConQz } from '../qz/asegurarConfianzaQz.ts'
import { escribirEntero } from '../sistema/escribirEntero.ts'

export interface ConfigCaja extends ConfigConQz {
  /** The address as somebody typed it, to show when the setup screen opens again. */
  readonly address?: string
  readonly origin?: string
}

/** What this register remembers of itself. The file is read once: after that only this process changes it. */
export class Configuracion {
  readonly #ruta: string
  readonly #origenForzado: string | null
  #config: ConfigCaja | undefined

  constructor(dirDatos: string, origenForzado: string | null) {
    this.#ruta = join(dirDatos, 'tavrix-caja.json')
    this.#origenForzado = origenForzado
  }

  readonly readConfig = (): ConfigCaja => {
    this.#config ??= leer(this.#ruta)
    return this.#config
  }

  readonly writeConfig = (config: ConfigCaja): void => {
    escribirEntero(this.#ruta, JSON.stringify(config, null, 2))
    this.#config = config
  }

  /** The origin of the restaurant that this register belongs to. Ask here each time and keep no copy: it may change. */
  readonly currentOrigin = (): string | null => {
    const { origin } = this.readConfig()
    return this.#origenForzado ?? (typeof origin === 'string' && URL.canParse(origin) ? origin : null)
  }
}

/** Where the file is lost or damaged, the register counts as new and asks for its restaurant. */
function leer(ruta: string): ConfigCaja {
  try {
    const leida: unknown = JSON.parse(readFileSync(ruta, 'utf8'))
    return typeof leida === 'object' && leida !== null && !Array.isArray(leida) ? leida : {}
  } catch {
    return {}
  }
}
