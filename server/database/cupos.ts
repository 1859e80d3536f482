import { BaseAusente } from './errores.ts'

/** Who wants a place. Callers whom nobody can tell apart have no name, and count for their group alone. */
export interface Solicitante<Grupo> {
  readonly grupo: Grupo
  readonly quien?: string | undefined
  /** Tells that the caller has gone away. */
  readonly senal?: AbortSignal | undefined
}

interface Espera<Grupo> {
  readonly de: Solicitante<Grupo>
  entrar(): void
}

export interface Parte {
  readonly lugares: number
  /** How many of them one caller can have. */
  readonly porPersona: number
}

const pacienciaMs = 10_000

/**
 * Hands out a limited number of places. No group can have more than its share, and no caller more than his of it,
 * however many they ask for.
 */
export class Cupos<Grupo extends string> {
  readonly #total: number
  readonly #partes: Readonly<Record<Grupo, Parte>>
  /** Places taken, by group and by caller. */
  readonly #ocupados = new Map<string, number>()
  #enUso = 0
  #esperas: Espera<Grupo>[] = []

  constructor(total: number, partes: Readonly<Record<Grupo, Parte>>) {
    this.#total = total
    this.#partes = partes
  }

  /** Resolves with the function that gives the place back. Whoever gives up waiting leaves the queue. */
  async tomar(de: Solicitante<Grupo>): Promise<() => void> {
    if (de.senal?.aborted) throw new BaseAusente(de.senal.reason)
    if (this.#cabe(de)) this.#sumar(de, 1)
    else await this.#esperar(de)
    return () => {
      this.#sumar(de, -1)
      this.#llamar()
    }
  }

  #esperar(de: Solicitante<Grupo>): Promise<void> {
    return new Promise((entra, falla) => {
      const salir = () => {
        terminar()
        this.#esperas = this.#esperas.filter((otra) => otra !== espera)
        falla(new BaseAusente())
      }
      const alIrse = () => salir()
      const reloj = setTimeout(salir, pacienciaMs)
      const terminar = () => {
        clearTimeout(reloj)
        de.senal?.removeEventListener('abort', alIrse)
      }
      const espera: Espera<Grupo> = {
        de,
        entrar() {
          terminar()
          entra()
        },
      }
      de.senal?.addEventListener('abort', alIrse)
      this.#esperas.push(espera)
    })
  }

  /** Lets in, of those for whom there is room, the caller who has the fewest places; then who has waited longest. */
  #llamar(): void {
    let elegida: Espera<Grupo> | undefined
    for (const espera of this.#esperas) {
      if (!this.#cabe(espera.de)) continue
      if (!elegida || this.#suyos(espera.de) < this.#suyos(elegida.de)) elegida = espera
    }
    if (!elegida) return
    this.#esperas.splice(this.#esperas.indexOf(elegida), 1)
    this.#sumar(elegida.de, 1)
    elegida.entrar()
  }

  #cabe(de: Solicitante<Grupo>): boolean {
    const { lugares, porPersona } = this.#partes[de.grupo]
    return (
      this.#enUso < this.#total &&
      (this.#ocupados.get(de.grupo) ?? 0) < lugares &&
      this.#suyos(de) < porPersona
    )
  }

  #suyos({ grupo, quien }: Solicitante<Grupo>): number {
    return quien === undefined ? 0 : (this.#ocupados.get(`${grupo} ${quien}`) ?? 0)
  }

  #sumar({ grupo, quien }: Solicitante<Grupo>, cuantos: number): void {
    this.#enUso += cuantos
    for (const clave of quien === undefined ? [grupo] : [grupo, `${grupo} ${quien}`]) {
      const quedan = (this.#ocupados.get(clave) ?? 0) + cuantos
      if (quedan > 0) this.#ocupados.set(clave, quedan)
      else this.#ocupados.delete(clave)
    }
  }
}
