/** The name of callers whom nobody can tell apart: they have no share of their own. */
const anonimo = ''

/**
 * Places that several share: a restaurant's staff, and the restaurants among them. Nobody can take more than he leaves
 * to the others: one alone gets half, the next half of what is left, and it takes many together to fill it.
 */
export class Rama {
  readonly #lugares: number
  readonly #nombre: string
  readonly #padre: Rama | null
  readonly #ramas = new Map<string, Rama>()
  /** The branches in which somebody waits, in the order of their turns. */
  readonly #enFila = new Set<Rama>()
  readonly #esperas = new Set<() => void>()
  #ocupados = 0

  constructor(lugares: number, nombre = anonimo, padre: Rama | null = null) {
    this.#lugares = lugares
    this.#nombre = nombre
    this.#padre = padre
  }

  get ocupados(): number {
    return this.#ocupados
  }

  /** The branch of a caller, from the widest of his names to his own. */
  bajar([nombre = anonimo, ...resto]: readonly string[]): Rama {
    const lugares = nombre === anonimo ? this.#lugares : Math.ceil(this.#lugares / 2)
    const rama = this.#ramas.get(nombre) ?? new Rama(lugares, nombre, this)
    this.#ramas.set(nombre, rama)
    return resto.length > 0 ? rama.bajar(resto) : rama
  }

  formar(entrar: () => void): void {
    this.#esperas.add(entrar)
    for (let rama: Rama = this; rama.#padre; rama = rama.#padre) rama.#padre.#enFila.add(rama)
  }

  dejar(entrar: () => void): void {
    this.#esperas.delete(entrar)
    this.#podar()
  }

  /**
   * The branch whose caller comes next: the one with the fewest places for which there is room; among equals, in turn.
   */
  siguiente(): Rama | null {
    if (this.#esperas.size > 0) return this
    let elegida: Rama | null = null
    let suyos = Number.POSITIVE_INFINITY
    for (const rama of this.#enFila) {
      const hoja = rama.#cuenta < suyos && this.#admite(rama) ? rama.siguiente() : null
      if (!hoja) continue
      elegida = hoja
      suyos = rama.#cuenta
      // No branch has fewer than none. After an outage thousands wait, and looking at all of them would take long.
      if (suyos === 0) break
    }
    return elegida
  }

  /** Lets in the caller who has waited longest in this branch. Then it is the other branches' turn. */
  pasar(): void {
    const [entrar] = this.#esperas
    if (!entrar) return
    this.ocupar(1)
    this.dejar(entrar)
    for (let rama: Rama = this; rama.#padre; rama = rama.#padre) {
      if (rama.#padre.#enFila.delete(rama)) rama.#padre.#enFila.add(rama)
    }
    entrar()
  }

  ocupar(cuantos: number): void {
    for (let rama: Rama | null = this; rama; rama = rama.#padre) rama.#ocupados += cuantos
    this.#podar()
  }

  /** The places that count against this branch; callers without a name have no limit of their own. */
  get #cuenta(): number {
    return this.#nombre === anonimo ? 0 : this.#ocupados
  }

  #admite(rama: Rama): boolean {
    return rama.#cuenta < this.#lugares - this.#ocupados
  }

  /** Forgets branches in which nobody waits, and those that nobody uses. */
  #podar(): void {
    for (let rama: Rama = this; rama.#padre; rama = rama.#padre) {
      if (rama.#esperas.size > 0 || rama.#enFila.size > 0) return
      rama.#padre.#enFila.delete(rama)
      if (rama.#ocupados === 0) rama.#padre.#ramas.delete(rama.#nombre)
    }
  }
}
