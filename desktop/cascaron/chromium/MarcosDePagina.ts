import type { Sesion } from './Conexion.ts'

/** Where a page's frames are, as the browser tells it, and in which worlds their scripts run. */
export class MarcosDePagina {
  readonly #urls = new Map<string, string>()
  readonly #mundos = new Map<number, { readonly marco: string; readonly nombre: string }>()
  #principal = ''

  constructor(sesion: Sesion) {
    sesion.on('Page.frameNavigated', ({ frame: { id, parentId, url } }) => {
      if (!parentId) this.#principal = id
      this.#urls.set(id, url)
    })
    sesion.on('Page.navigatedWithinDocument', ({ frameId, url }) => this.#urls.set(frameId, url))
    sesion.on('Page.frameDetached', ({ frameId }) => this.#urls.delete(frameId))
    sesion.on('Runtime.executionContextCreated', ({ context: { id, name, auxData } }) => {
      const { frameId } = auxData as { readonly frameId: string }
      this.#mundos.set(id, { marco: frameId, nombre: name })
    })
    sesion.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#mundos.delete(executionContextId)
    })
    sesion.on('Runtime.executionContextsCleared', () => this.#mundos.clear())
    sesion.send('Page.enable')
    sesion.send('Runtime.enable')
  }

  get urlPrincipal(): string {
    return this.#urls.get(this.#principal) ?? ''
  }

  /** The frame of a script; nowhere when it is gone. */
  deMundo(mundo: number): { readonly esMarcoPrincipal: boolean; readonly url: string } {
    const marco = this.#mundos.get(mundo)?.marco
    return { esMarcoPrincipal: marco === this.#principal, url: this.#urls.get(marco ?? '') ?? '' }
  }

  /** The world of this name in the page itself. */
  mundoPrincipal(nombre: string): number | undefined {
    for (const [id, mundo] of this.#mundos) {
      if (mundo.marco === this.#principal && mundo.nombre === nombre) return id
    }
    return undefined
  }
}
