type Original = typeof import('@supabase/realtime-js')
type Cliente = InstanceType<Original['RealtimeClient']>
type Canal = ReturnType<Cliente['channel']>
type Seguir = (estado: string) => void

/**
 * Takes the place of the library's part for change feeds in the client's build, and brings it with the first feed:
 * whoever only looks at a restaurant's site never loads it.
 */
export class RealtimeClient {
  readonly #datos: ConstructorParameters<Original['RealtimeClient']>
  #llegada: Promise<Cliente> | null = null
  #cliente: Cliente | null = null

  constructor(...datos: ConstructorParameters<Original['RealtimeClient']>) {
    this.#datos = datos
  }

  channel(...datos: Parameters<Cliente['channel']>): CanalPorLlegar {
    const llegada = this.#traer()
    return new CanalPorLlegar(llegada.then((cliente) => cliente.channel(...datos)))
  }

  /** Waits for the part on its way: a feed is opened only once this is done. */
  async setAuth(...datos: Parameters<Cliente['setAuth']>): Promise<void> {
    const cliente = await this.#llegada?.catch(() => null)
    await cliente?.setAuth(...datos)
  }

  async removeChannel(canal: CanalPorLlegar): Promise<void> {
    const original = await canal.soltar()
    if (original) await this.#cliente?.removeChannel(original)
  }

  getChannels(): readonly Canal[] {
    return this.#cliente?.getChannels() ?? []
  }

  async disconnect(): Promise<void> {
    await this.#cliente?.disconnect()
  }

  connect(): void {
    this.#cliente?.connect()
  }

  #traer(): Promise<Cliente> {
    this.#llegada ??= import('@supabase/realtime-js/dist/module/index.js')
      .then(({ RealtimeClient: Cliente }) => {
        this.#cliente = new Cliente(...this.#datos)
        return this.#cliente
      })
      .catch((causa: unknown) => {
        // The next feed asks for it again.
        this.#llegada = null
        throw causa
      })
    return this.#llegada
  }
}

class CanalPorLlegar {
  readonly #llegada: Promise<Canal | null>
  #suelto = false

  constructor(llegada: Promise<Canal>) {
    this.#llegada = llegada.catch(() => null)
  }

  on(...datos: Parameters<Canal['on']>): this {
    void this.#llegada.then((canal) => canal?.on(...datos))
    return this
  }

  subscribe(seguir: Seguir): this {
    void this.#llegada.then((canal) => {
      if (this.#suelto) return
      // Told as the library tells a feed that has ended, which is then opened anew.
      if (canal) canal.subscribe(seguir)
      else seguir('CLOSED')
    })
    return this
  }

  soltar(): Promise<Canal | null> {
    this.#suelto = true
    return this.#llegada
  }
}
