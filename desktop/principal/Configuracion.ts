import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { ConfigConQz } from '../qz/asegurarConfianzaQz.ts'
import { escribirEntero } from '../sistema/escribirEntero.ts'

export interface ConfigCaja extends ConfigConQz {
  /** What somebody typed, for the next time that the setup screen opens. */
  readonly address?: string
  readonly origin?: string
}

/** What this register remembers of itself. It is read once: after that only this process changes it. */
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

  /** The restaurant that this register belongs to. Everybody asks here; nobody keeps a copy. */
  readonly currentOrigin = (): string | null => {
    const { origin } = this.readConfig()
    return this.#origenForzado ?? (typeof origin === 'string' && URL.canParse(origin) ? origin : null)
  }
}

/** A lost or damaged file is that of a new register, which asks for its restaurant. */
function leer(ruta: string): ConfigCaja {
  try {
    const leida: unknown = JSON.parse(readFileSync(ruta, 'utf8'))
    return typeof leida === 'object' && leida !== null && !Array.isArray(leida) ? leida : {}
  } catch {
    return {}
  }
}
