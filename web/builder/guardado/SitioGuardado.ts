import { cargarEstadoSitio, type EstadoSitio } from '@/builder/guardado/estadoSitio.ts'
import type { VersionSitio } from '@/builder/guardado/listarVersiones.ts'
import type { Json } from '@/core/backend/esquema.ts'
import { type ErrorDeLlamada, type RespuestaDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { DocumentoSitio } from '@/site/documento/DocumentoSitio.ts'

/** `cambiado`: somebody else was there meanwhile. `pasajero`: the same may work later. */
export type MotivoDeFallo = 'cambiado' | 'pasajero' | 'rechazo'

export class ErrorDeSitio extends Error {
  readonly code: string
  readonly motivo: MotivoDeFallo

  constructor(error: ErrorDeLlamada) {
    super(error.message)
    this.code = error.code
    if (error.hint === 'sitio_cambiado') this.motivo = 'cambiado'
    else this.motivo = esErrorTransitorio(error) ? 'pasajero' : 'rechazo'
  }
}

/** Draft and published design as a write of this editor leaves them. */
type Resultado = Pick<EstadoSitio, 'borrador' | 'publicado'>

/**
 * A restaurant's stored site as one open editor writes it, one write at a time. The backend refuses to write over what
 * somebody else did meanwhile. What this editor did itself, and got no answer to, is recognised and stops nobody.
 */
export class SitioGuardado {
  readonly #empresa: string
  #publicado: DocumentoSitio | null
  /** When the draft last changed, as far as this editor knows: by it the backend tells what the editor has seen. */
  #visto: string
  #porReconocer: readonly Resultado[] = []

  /** `enviados` are what an earlier page sent last and has not heard of: they can still arrive. */
  constructor(
    empresa: string,
    { publicado, borradorAt }: EstadoSitio,
    enviados: readonly DocumentoSitio[] = [],
  ) {
    this.#empresa = empresa
    this.#publicado = publicado
    this.#visto = borradorAt ?? '-infinity'
    this.#porReconocer = enviados.flatMap((enviado) => [
      { borrador: enviado, publicado },
      { borrador: null, publicado: enviado },
    ])
  }

  /** What this editor has seen, for one that goes on from it later as `borradorAt`. */
  get visto(): string {
    return this.#visto
  }

  /** Gives when it was saved. */
  async guardarBorrador(borrador: DocumentoSitio): Promise<string> {
    this.#visto = await this.#escribir(
      (p_visto) => rpcSeguro('sitio_editor_guardar', { p_sitio: borrador as Json, p_visto }),
      { borrador, publicado: this.#publicado },
    )
    this.#porReconocer = []
    return this.#visto
  }

  /** Gives the design as the public sees it now. No draft is left. */
  async publicarSitio(sitio: DocumentoSitio): Promise<DocumentoSitio> {
    await this.#escribirYSeguir(
      (p_visto) => rpcSeguro('sitio_editor_publicar', { p_sitio: sitio as Json, p_visto }),
      { borrador: null, publicado: sitio },
    )
    return sitio
  }

  async descartarBorrador(): Promise<void> {
    await this.#escribirYSeguir((p_visto) => rpcSeguro('sitio_editor_descartar', { p_visto }), {
      borrador: null,
      publicado: this.#publicado,
    })
  }

  /** Makes a version the draft, and gives it. */
  async restaurarVersion({ id, sitio }: Pick<VersionSitio, 'id' | 'sitio'>): Promise<DocumentoSitio> {
    const borrador = sitio as DocumentoSitio
    await this.#escribirYSeguir(
      (p_visto) => rpcSeguro('sitio_editor_restaurar', { p_version: id, p_visto }),
      { borrador, publicado: this.#publicado },
    )
    return borrador
  }

  async #escribir<Datos>(
    llamar: (visto: string) => Promise<RespuestaDeLlamada<Datos>>,
    resultado: Resultado,
  ): Promise<Datos> {
    let respuesta = await llamar(this.#visto)
    if (respuesta.error?.hint === 'sitio_cambiado' && (await this.#reconocer())) {
      respuesta = await llamar(this.#visto)
    }
    const { data, error } = respuesta
    if (!error) return data as Datos
    const fallo = new ErrorDeSitio(error)
    // Without an answer, the write may have been done all the same.
    if (fallo.motivo === 'pasajero') this.#porReconocer = [...this.#porReconocer, resultado]
    throw fallo
  }

  /**
   * For writes that a person asks for once, and whose answer does not tell when the draft has changed. That is read
   * afterwards, and shows too what was done although its answer got lost: nobody is told that it failed.
   */
  async #escribirYSeguir(
    llamar: (visto: string) => Promise<RespuestaDeLlamada<unknown>>,
    resultado: Resultado,
  ): Promise<void> {
    try {
      await this.#escribir(llamar, resultado)
      this.#publicado = resultado.publicado
      this.#porReconocer = [resultado]
      // If it cannot be read now, it is before the next refusal counts.
      await this.#reconocer().catch(() => null)
    } catch (causa) {
      const enDuda = causa instanceof ErrorDeSitio && causa.motivo === 'pasajero'
      if (!enDuda || (await this.#reconocer().catch(() => null)) !== resultado) throw causa
    }
  }

  /** The write of this editor that has left the stored site as it is, if one has. The editor then goes on from there. */
  async #reconocer(): Promise<Resultado | null> {
    if (this.#porReconocer.length === 0) return null
    const estado = await cargarEstadoSitio(this.#empresa, limiteDeEspera())
    const texto = textoDe(estado)
    const propio = this.#porReconocer.findLast((uno) => textoDe(uno) === texto)
    if (!propio || !estado.borradorAt) return null
    this.#visto = estado.borradorAt
    this.#publicado = estado.publicado
    this.#porReconocer = this.#porReconocer.filter((uno) => uno !== propio)
    return propio
  }
}

const textoDe = ({ borrador, publicado }: Resultado) => JSON.stringify([borrador, publicado])
