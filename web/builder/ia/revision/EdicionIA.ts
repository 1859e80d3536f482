import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import { type EstadoGuardado, GuardadoEnCadena } from '@/builder/guardado/GuardadoEnCadena.ts'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { ResultadoIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { revisionDesdeResultado } from '@/builder/ia/revision/revisionDesdeResultado.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { Oyentes } from '@/ui/Oyentes.ts'

interface EstadoEdicionIA {
  readonly resultado: ResultadoIA
  readonly revision: RevisionIA
  readonly guardado: EstadoGuardado
  /** What somebody else has stored meanwhile. Until the owner has chosen one of the two, nothing is written. */
  readonly ajeno: ResultadoIA | null
}

/** What a page that ended has left of a review. */
export interface RevisionSinGuardar {
  readonly revision: RevisionIA
  /** The marks of what it had seen or sent: the stored result has one of them unless somebody else was there. */
  readonly marcas: readonly string[]
}

/** The backend as far as a review needs it. */
type ApiDeEdicion = Pick<ApiSitioIA, 'guardarResultado' | 'leerBorrador'>

export type CambiarRevision = (cambio: (revision: RevisionIA) => RevisionIA) => void

/**
 * A generated site while its owner reviews it. All that changes in the draft's result goes through one chain of saves. Each
 * leaves a mark, by which the next one finds out whether somebody else was there.
 */
export class EdicionIA {
  readonly #api: ApiDeEdicion
  readonly #borrador: string
  /** The marks of this review's saves: one may have been done without an answer. */
  readonly #propias = new Set<string>()
  #vista: string
  readonly #cadena: GuardadoEnCadena<ResultadoIA>
  readonly #oyentes = new Oyentes()
  #estado: EstadoEdicionIA

  constructor(api: ApiDeEdicion, borrador: string, resultado: ResultadoIA, revision: RevisionIA) {
    this.#api = api
    this.#borrador = borrador
    this.#vista = resultado.edicion
    this.#estado = { resultado, revision, guardado: 'listo', ajeno: null }
    this.#cadena = new GuardadoEnCadena(resultado, {
      guardar: (cambiado) => this.#guardar(cambiado),
      alCambiar: (guardado) => this.#poner({ guardado }),
      alFallar: (causa) => console.warn('[sitio-ia]', causa),
    })
  }

  readonly suscribir = this.#oyentes.suscribir

  readonly leer = (): EstadoEdicionIA => this.#estado

  readonly cambiar: CambiarRevision = (cambio) =>
    this.#seguirCon(this.#estado.resultado, cambio(this.#estado.revision))

  /**
   * Puts a section that was written anew where it was, and gives the way back: its owner may have written the former one
   * himself. Whether it shows, he has decided.
   */
  ponerSeccion(id: string, nueva: SeccionSitio): () => void {
    const { resultado, revision } = this.#estado
    const anterior = revision.secciones.find((una) => una.id === id)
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
    return () =>
      this.cambiar((actual) => ({
        ...actual,
        secciones: actual.secciones.map((una) =>
          una.id === id && anterior ? { ...anterior, visible: una.visible } : una,
        ),
      }))
  }

  marcarMenuImportado(momento: string): void {
    const { resultado, revision } = this.#estado
    this.#seguirCon({ ...resultado, menu_importado_at: momento }, revision)
  }

  get sinGuardar(): RevisionSinGuardar | null {
    const { guardado, revision } = this.#estado
    return guardado === 'listo' ? null : { revision, marcas: [this.#vista, ...this.#propias] }
  }

  /** Goes on from what an earlier page left unsaved. Where somebody else has been since, the owner is asked. */
  retomar({ revision, marcas }: RevisionSinGuardar): void {
    if (JSON.stringify(revision) === JSON.stringify(this.#estado.revision)) return
    if (!marcas.includes(this.#vista)) this.#vista = marcas[0] ?? ''
    this.cambiar(() => revision)
  }

  /** Sends at once what still waits; true once everything is stored. */
  readonly vaciar = (): Promise<boolean> => this.#cadena.vaciar()

  /** Ends a conflict by going on with one of the two. Gives the other one, once `apartar` has kept both. */
  async resolver(
    conservar: 'propio' | 'ajeno',
    apartar: (revision: RevisionIA) => Promise<void>,
  ): Promise<RevisionIA> {
    const { ajeno, resultado, revision } = this.#estado
    if (!ajeno) return revision
    const suya = revisionDesdeResultado(ajeno)
    await apartar(suya)
    await apartar(revision)
    this.#vista = ajeno.edicion
    this.#poner({ ajeno: null })
    if (conservar === 'ajeno') this.#seguirCon(ajeno, suya)
    else this.#seguirCon(resultado, revision)
    return conservar === 'ajeno' ? revision : suya
  }

  /** Leaves the question for later: it comes again with the next change. */
  readonly posponer = (): void => this.#poner({ ajeno: null })

  async #guardar(resultado: ResultadoIA): Promise<void> {
    if (this.#estado.ajeno) throw new Error('Somebody else has changed the site')
    const edicion = nuevoUuid()
    this.#propias.add(edicion)
    const enviar = () => this.#api.guardarResultado(this.#borrador, { ...resultado, edicion }, this.#vista)
    if (!(await enviar())) {
      const actual = (await this.#api.leerBorrador(this.#borrador))?.resultado
      const propia = actual != null && this.#propias.has(actual.edicion)
      if (actual && !propia) this.#poner({ ajeno: actual })
      if (propia) this.#vista = actual.edicion
      if (!propia || !(await enviar())) throw new Error('The site was not as it was last seen')
    }
    this.#vista = edicion
  }

  #seguirCon(resultado: ResultadoIA, revision: RevisionIA): void {
    const junto = { ...resultado, revision }
    this.#poner({ resultado: junto, revision })
    this.#cadena.cambiar(junto)
  }

  #poner(cambio: Partial<EstadoEdicionIA>): void {
    this.#estado = { ...this.#estado, ...cambio }
    this.#oyentes.avisar()
  }
}
