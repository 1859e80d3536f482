import { cargarEstadoSitio, type EstadoSitio } from '@/builder/guardado/estadoSitio.ts'
import type { Json } from '@/core/backend/esquema.ts'
import { type ErrorDeLlamada, type RespuestaDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import type { DocumentoSitio } from '@/site/documento/DocumentoSitio.ts'

/** `cambiado`: somebody else was there meanwhile. `pasajero`: the same may work later. */
export type MotivoDeFallo = 'cambiado' | 'pasajero' | 'rechazo'

export class ErrorDeSitio extends Error {
  readonly code: string
  readonly motivo: MotivoDeFallo

  constructor(error: ErrorDeLlamada, status: number) {
    super(error.message)
    this.code = error.code
    if (error.hint === 'sitio_cambiado') this.motivo = 'cambiado'
    else this.motivo = esErrorTransitorio(error, status) ? 'pasajero' : 'rechazo'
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

  constructor(empresa: string, { publicado, borradorAt }: EstadoSitio) {
    this.#empresa = empresa
    this.#publicado = publicado
    this.#visto = borradorAt ?? '-infinity'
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
    const resultado = { borrador: null, publicado: sitio }
    const publicado = await this.#escribir(
      (p_visto) => rpcSeguro('sitio_editor_publicar', { p_sitio: sitio as Json, p_visto }),
      resultado,
    )
    this.#publicado = sitio
    await this.#seguirDesde(resultado)
    return publicado as DocumentoSitio
  }

  async descartarBorrador(): Promise<void> {
    const resultado = { borrador: null, publicado: this.#publicado }
    await this.#escribir((p_visto) => rpcSeguro('sitio_editor_descartar', { p_visto }), resultado)
    await this.#seguirDesde(resultado)
  }

  /** Makes a version the draft, and gives it. */
  async restaurarVersion(p_version: string): Promise<DocumentoSitio> {
    const version = await this.#escribir((p_visto) =>
      rpcSeguro('sitio_editor_restaurar', { p_version, p_visto }),
    )
    const borrador = version as DocumentoSitio
    await this.#seguirDesde({ borrador, publicado: this.#publicado })
    return borrador
  }

  async #escribir<Datos>(
    llamar: (visto: string) => Promise<RespuestaDeLlamada<Datos>>,
    resultado?: Resultado,
  ): Promise<Datos> {
    let respuesta = await llamar(this.#visto)
    if (respuesta.error?.hint === 'sitio_cambiado' && (await this.#reconocer())) {
      respuesta = await llamar(this.#visto)
    }
    const { data, error, status } = respuesta
    if (!error) return data as Datos
    const fallo = new ErrorDeSitio(error, status)
    // Without an answer, the write may have been done all the same.
    if (resultado && fallo.motivo === 'pasajero') this.#porReconocer = [...this.#porReconocer, resultado]
    throw fallo
  }

  /**
   * To be called after a write whose answer does not tell when the draft has changed. That is read now; if it fails,
   * before the next refusal counts.
   */
  async #seguirDesde(resultado: Resultado): Promise<void> {
    this.#porReconocer = [resultado]
    await this.#reconocer().catch(() => false)
  }

  /** Whether the stored site is as a write of this editor has left it. If so, the editor goes on from there. */
  async #reconocer(): Promise<boolean> {
    if (this.#porReconocer.length === 0) return false
    const estado = await cargarEstadoSitio(this.#empresa)
    const texto = textoDe(estado)
    if (!estado.borradorAt || !this.#porReconocer.some((propio) => textoDe(propio) === texto)) return false
    this.#visto = estado.borradorAt
    this.#publicado = estado.publicado
    this.#porReconocer = []
    return true
  }
}

const textoDe = ({ borrador, publicado }: Resultado) => JSON.stringify([borrador, publicado])
