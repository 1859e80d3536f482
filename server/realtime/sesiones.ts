import type { BaseDatos } from '../database/base.ts'
import { ErrorDeIdentidad } from '../identidad.ts'
import type { Canal } from './canal.ts'

const terminada = 'Session has ended'

/** Ends the channels of a sign-in when it ends, on whatever server that happens: their token lives for an hour more. */
export class Sesiones {
  readonly #base: BaseDatos
  readonly #canales = new Set<Canal>()
  #dejarDeEscuchar = () => {}

  constructor(base: BaseDatos) {
    this.#base = base
  }

  async abrir(): Promise<void> {
    this.#dejarDeEscuchar = await this.#base.escuchar(
      'realtime_sesiones',
      (sesion) => {
        for (const canal of this.#canales) if (canal.persona.sesion === sesion) canal.reiniciar(terminada)
      },
      // Nothing to do when the database is back: changes were missed as well, so every channel that hears any joins
      // again, and its session is looked at then.
      () => {},
    )
  }

  cerrar(): void {
    this.#dejarDeEscuchar()
  }

  /** Fails when the channel's session has ended already. */
  async seguir(canal: Canal): Promise<void> {
    // The channel is followed before its session is looked up, so that an end in between is noticed.
    this.#canales.add(canal)
    const { sesion } = canal.persona
    if (sesion === null) return
    const abiertas = await this.#base.consultar('select from auth.sessions where id = $1', [sesion])
    if (abiertas.length === 0) throw new ErrorDeIdentidad('PGRST301', terminada)
  }

  soltar(canal: Canal): void {
    this.#canales.delete(canal)
  }
}
