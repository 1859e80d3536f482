import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import { type EstadoGuardado, GuardadoEnCadena } from '@/builder/guardado/GuardadoEnCadena.ts'
import type { ResultadoIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'

export interface EstadoEdicionIA {
  readonly resultado: ResultadoIA
  readonly revision: RevisionIA
  readonly guardado: EstadoGuardado
}

export type CambiarRevision = (cambio: (revision: RevisionIA) => RevisionIA) => void

/** A generated site while its owner reviews it. All that changes in the draft's result goes through one chain of saves. */
export class EdicionIA {
  readonly #cadena: GuardadoEnCadena<ResultadoIA>
  readonly #oyentes = new Set<() => void>()
  #estado: EstadoEdicionIA

  constructor(
    resultado: ResultadoIA,
    revision: RevisionIA,
    guardar: (resultado: ResultadoIA) => Promise<unknown>,
  ) {
    this.#estado = { resultado, revision, guardado: 'listo' }
    this.#cadena = new GuardadoEnCadena(resultado, {
      guardar,
      alCambiar: (guardado) => this.#poner({ guardado }),
      alFallar: (causa) => console.warn('[sitio-ia]', causa),
    })
  }

  readonly suscribir = (oyente: () => void) => {
    this.#oyentes.add(oyente)
    return () => void this.#oyentes.delete(oyente)
  }

  readonly leer = (): EstadoEdicionIA => this.#estado

  readonly cambiar: CambiarRevision = (cambio) =>
    this.#seguirCon(this.#estado.resultado, cambio(this.#estado.revision))

  /** Puts a section that was written anew where it was. Whether it shows, the owner has decided. */
  ponerSeccion(id: string, nueva: SeccionSitio): void {
    const { resultado, revision } = this.#estado
    this.#seguirCon(
      {
        ...resultado,
        secciones: resultado.secciones.map((una) =>
          una.id === id ? { ...una, ...nueva, id, visible: nueva.visible !== false } : una,
        ),
      },
      {
        ...revision,
        secciones: revision.secciones.map((una) =>
          una.id === id ? { ...nueva, id, visible: una.visible } : una,
        ),
      },
    )
  }

  marcarMenuImportado(momento: string): void {
    const { resultado, revision } = this.#estado
    this.#seguirCon({ ...resultado, menu_importado_at: momento }, revision)
  }

  /** Sends at once what still waits; true once everything is stored. */
  readonly vaciar = (): Promise<boolean> => this.#cadena.vaciar()

  #seguirCon(resultado: ResultadoIA, revision: RevisionIA): void {
    const junto = { ...resultado, revision }
    this.#poner({ resultado: junto, revision })
    this.#cadena.cambiar(junto)
  }

  #poner(cambio: Partial<EstadoEdicionIA>): void {
    this.#estado = { ...this.#estado, ...cambio }
    for (const oyente of this.#oyentes) oyente()
  }
}
