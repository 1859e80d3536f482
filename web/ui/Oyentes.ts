/** Whoever wants to hear that something has changed; `suscribir` is what `useSyncExternalStore` asks for. */
export class Oyentes {
  readonly #todos = new Set<() => void>()

  readonly suscribir = (oyente: () => void): (() => void) => {
    this.#todos.add(oyente)
    return () => void this.#todos.delete(oyente)
  }

  avisar(): void {
    for (const oyente of this.#todos) oyente()
  }
}
