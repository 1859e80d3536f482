/** The name of callers whom nobody can tell apart: they have no share of their own. */
const anonimo = ''

/** Having had places for less than this lately is little: ten times what a till needs to start. */
const pocoMs = 2_000

/** One place in so many goes to somebody who has not begun: those who have may never stop asking. */
const turnoDeLaFila = 8

/**
 * Places that several share: a restaurant's staff, and the restaurants among them. Nobody can take more than he leaves
 * to the others: one alone gets half, the next half of what is left, and it takes many together to fill it.
 *
 * Whoever has used little lately comes before those who have used much, and once he has begun he is served to his end:
 * of a thousand tills that come back at once the first sells after a moment, where all would wait for the last if each
 * got one answer at a time.
 */
export class Rama {
  readonly #lugares: number
  readonly #nombre: string
  readonly #padre: Rama | null
  readonly #ramas = new Map<string, Rama>()
  /** How many places each name has, in all branches of the group together. */
  readonly #deCadaUno: Map<string, number>
  /** The branches in which somebody waits: those that have begun and used little, and all others in their order. */
  readonly #empezadas = new Set<Rama>()
  readonly #enFila = new Set<Rama>()
  readonly #esperas = new Set<() => void>()
  #dados = 0
  #ocupados = 0
  #usadoMs = 0

  constructor(lugares: number, nombre = anonimo, padre: Rama | null = null) {
    this.#lugares = lugares
    this.#nombre = nombre
    this.#padre = padre
    this.#deCadaUno = padre ? padre.#deCadaUno : new Map()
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
    this.#ordenar()
  }

  dejar(entrar: () => void): void {
    this.#esperas.delete(entrar)
    this.#ordenar()
  }

  /** The branch whose caller comes next, of those for which there is room. */
  siguiente(): Rama | null {
    if (this.#esperas.size > 0) return this
    // After an outage thousands wait here, and each request that comes or goes would look at all of them.
    if (this.#ocupados >= this.#lugares) return null
    return this.#dados % turnoDeLaFila === turnoDeLaFila - 1
      ? (this.#deLaFila() ?? this.#deLasEmpezadas())
      : (this.#deLasEmpezadas() ?? this.#deLaFila())
  }

  #deLasEmpezadas(): Rama | null {
    for (const rama of this.#empezadas) {
      const hoja = this.#admite(rama) ? rama.siguiente() : null
      if (hoja) return hoja
    }
    return null
  }

  #deLaFila(): Rama | null {
    let elegida: Rama | null = null
    let menosMs = Number.POSITIVE_INFINITY
    for (const rama of this.#enFila) {
      const hoja = rama.#usadoMs < menosMs && this.#admite(rama) ? rama.siguiente() : null
      if (!hoja) continue
      elegida = hoja
      menosMs = rama.#usadoMs
      // After an outage thousands wait who have used nothing: looking at all of them would take long.
      if (menosMs === 0) break
    }
    return elegida
  }

  /** Lets in the caller who has waited longest in this branch. */
  pasar(): void {
    const [entrar] = this.#esperas
    if (!entrar) return
    this.#esperas.delete(entrar)
    this.#contar(1, 0)
    entrar()
  }

  /** Takes a place back that somebody has had for so long. */
  soltar(ms: number): void {
    this.#contar(-1, ms)
  }

  /** Forgets what has been used until now. */
  olvidar(): void {
    this.#usadoMs = 0
    for (const rama of this.#ramas.values()) rama.olvidar()
    this.#ordenar()
  }

  #contar(lugares: number, ms: number): void {
    for (let rama: Rama | null = this; rama; rama = rama.#padre) {
      rama.#ocupados += lugares
      if (lugares > 0) rama.#dados++
      const suyos = (this.#deCadaUno.get(rama.#nombre) ?? 0) + lugares
      if (suyos > 0) this.#deCadaUno.set(rama.#nombre, suyos)
      else this.#deCadaUno.delete(rama.#nombre)
      // To have begun counts as well.
      if (rama.#nombre !== anonimo) rama.#usadoMs += ms || 1
      // Among equals it is the others' turn.
      if (rama.#padre) rama.#padre.#enFila.delete(rama)
    }
    this.#ordenar()
  }

  /** Puts the branch, and those that it belongs to, where they wait now; forgets those that nobody uses. */
  #ordenar(): void {
    for (let rama: Rama = this; rama.#padre; rama = rama.#padre) {
      const padre = rama.#padre
      const empezada = rama.#usadoMs > 0 && rama.#usadoMs < pocoMs
      const [suya, otra] = empezada ? [padre.#empezadas, padre.#enFila] : [padre.#enFila, padre.#empezadas]
      otra.delete(rama)
      if (rama.#espera) suya.add(rama)
      else suya.delete(rama)
      if (!rama.#espera && rama.#ocupados === 0 && rama.#usadoMs === 0) padre.#ramas.delete(rama.#nombre)
    }
  }

  get #espera(): boolean {
    return this.#esperas.size + this.#empezadas.size + this.#enFila.size > 0
  }

  /** A visitor may name as many restaurants as he likes: what he has for all of them counts in the whole group, too. */
  #admite(rama: Rama): boolean {
    if (rama.#nombre === anonimo) return this.#ocupados < this.#lugares
    const grupo = this.#grupo
    const suyos = this.#deCadaUno.get(rama.#nombre) ?? 0
    return rama.#ocupados < this.#lugares - this.#ocupados && suyos < grupo.#lugares - grupo.#ocupados
  }

  get #grupo(): Rama {
    return this.#padre ? this.#padre.#grupo : this
  }
}
