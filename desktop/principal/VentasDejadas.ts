import { existsSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { apartarPerfil } from '../cascaron/apartarPerfil.ts'
import type { Cascaron } from '../cascaron/Cascaron.ts'
import { SIN_PENDIENTES } from '../cascaron/elegirPerfil.ts'
import { pedirHastaElFinal } from '../direccion/pedirHastaElFinal.ts'

const CADA_MS = 30_000
const LIMITE_SONDEO_MS = 5_000
/** What has not been sent by then waits for something else, such as somebody to sign in. */
const LIMITE_DE_ENVIO_MS = 2 * 60_000
const TRAS_FALLAR_MS = 60 * 60_000

type Cascara = Pick<Cascaron, 'dirDatos' | 'pedir' | 'abrirOculta'>

/**
 * Sends what a second window of this computer sold without network and left behind when it was closed: only its own browser
 * folder knows of it, and nobody may open that window again for weeks.
 */
export class VentasDejadas {
  readonly #cascaron: Cascara
  readonly #currentOrigin: () => string | null
  /** Until when a folder is left in peace. */
  readonly #descansos = new Map<string, number>()

  constructor(cascaron: Cascara, currentOrigin: () => string | null) {
    this.#cascaron = cascaron
    this.#currentOrigin = currentOrigin
  }

  vigilar(): void {
    setInterval(() => {
      this.enviar().catch((causa: unknown) => console.warn('[caja] Ventas de otra ventana:', causa))
    }, CADA_MS).unref()
  }

  async enviar(): Promise<void> {
    const origen = this.#currentOrigin()
    const { dirDatos } = this.#cascaron
    const perfiles = readdirSync(dirDatos)
      .filter((nombre) => /^perfil-\d+$/.test(nombre))
      .map((nombre) => join(dirDatos, nombre))
      .filter((perfil) => !existsSync(join(perfil, SIN_PENDIENTES)))
      .filter((perfil) => Date.now() >= (this.#descansos.get(perfil) ?? 0))
    for (const perfil of perfiles) if (origen) await this.#abrir(perfil, origen)
  }

  async #abrir(perfil: string, origen: string): Promise<void> {
    let ceder = () => {}
    const soltar = await apartarPerfil(perfil, { alPedirlo: () => ceder() })
    // A register has it open, this one among them, and sends by itself.
    if (!soltar) return
    try {
      if (!(await this.#hayRed(origen))) return
      const pagina = this.#cascaron.abrirOculta(perfil, `${origen}/pos/por-subir`)
      ceder = pagina.cerrar
      const limite = setTimeout(() => {
        this.#descansos.set(perfil, Date.now() + TRAS_FALLAR_MS)
        pagina.cerrar()
      }, LIMITE_DE_ENVIO_MS)
      if (await pagina.cerrada) writeFileSync(join(perfil, SIN_PENDIENTES), '')
      clearTimeout(limite)
    } finally {
      soltar()
    }
  }

  async #hayRed(origen: string): Promise<boolean> {
    const sondeo = { method: 'GET', limiteMs: LIMITE_SONDEO_MS } as const
    const final = await pedirHastaElFinal(this.#cascaron.pedir, `${origen}/healthz`, sondeo).catch(() => null)
    return final?.respuesta.ok === true
  }
}
