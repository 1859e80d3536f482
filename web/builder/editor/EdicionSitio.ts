import {
  aplicarCambio,
  deshacer,
  type HistorialSitio,
  historialInicial,
  rehacer,
} from '@/builder/documento/historialSitio.ts'
import { normalizarSitio } from '@/builder/documento/normalizarSitio.ts'
import { leerSitio, type Sitio } from '@/builder/documento/Sitio.ts'
import { apartarSitio } from '@/builder/guardado/apartarSitio.ts'
import { cargarEstadoSitio, type EstadoSitio } from '@/builder/guardado/estadoSitio.ts'
import { type EstadoGuardado, GuardadoEnCadena } from '@/builder/guardado/GuardadoEnCadena.ts'
import type { VersionSitio } from '@/builder/guardado/listarVersiones.ts'
import { ErrorDeSitio, type MotivoDeFallo, SitioGuardado } from '@/builder/guardado/SitioGuardado.ts'
import { apiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import { conFotosPublicas } from '@/builder/ia/revision/publicarFotos.ts'
import type { DocumentoSitio } from '@/site/documento/DocumentoSitio.ts'
import { Oyentes } from '@/ui/Oyentes.ts'

export interface EstadoEdicion {
  readonly historial: HistorialSitio
  readonly publicado: Sitio | null
  readonly hayBorrador: boolean
  readonly guardado: EstadoGuardado
  /** Why the last write failed. After `cambiado` nothing is written until the person has chosen one of the designs. */
  readonly fallo: MotivoDeFallo | null
}

export interface SinGuardar {
  readonly sitio: Sitio
  /** What the editor had seen of the backend, as `borradorAt`. */
  readonly visto: string
  /** What it had sent last, and has not heard of. */
  readonly enviados: readonly Sitio[]
}

/**
 * An edit of the whole design, which has run when this returns. Edits with the same `clave` that follow each other closely
 * are one step back.
 */
export type Cambiar = (cambio: (sitio: Sitio) => Sitio, clave?: string) => void

/** A restaurant's site while its editor is open: the design with its steps back, and what the backend holds of it. */
export class EdicionSitio {
  readonly #empresa: string
  readonly #plantilla: Sitio
  readonly #cadena: GuardadoEnCadena<Sitio>
  readonly #oyentes = new Oyentes()
  #sitio: SitioGuardado
  #estado: EstadoEdicion
  /** The designs that were written last and got no answer yet. A page that ends tries once more, so there may be two. */
  #enviados: readonly Sitio[] = []
  #relevo: EdicionSitio | null = null

  /**
   * `plantilla` is what the restaurant begins with as long as nothing is stored, `enviados` what an earlier page had sent.
   */
  constructor(empresa: string, guardado: EstadoSitio, plantilla: Sitio, enviados?: readonly Sitio[]) {
    const documento = documentoDe(guardado, plantilla)
    this.#empresa = empresa
    this.#plantilla = plantilla
    this.#sitio = new SitioGuardado(empresa, guardado, enviados)
    this.#estado = {
      historial: historialInicial(documento),
      publicado: guardado.publicado && leerSitio(guardado.publicado),
      hayBorrador: guardado.borrador !== null,
      guardado: 'listo',
      fallo: null,
    }
    this.#cadena = new GuardadoEnCadena(documento, {
      guardar: async (sitio) => {
        this.#enviar(sitio)
        await this.#sitio.guardarBorrador(sitio)
        this.#enviados = []
        this.#poner({ hayBorrador: true, fallo: null })
      },
      alCambiar: (estado) => this.#poner({ guardado: estado }),
      alFallar: (causa) => this.#poner({ fallo: causa instanceof ErrorDeSitio ? causa.motivo : 'rechazo' }),
    })
  }

  readonly suscribir = this.#oyentes.suscribir

  readonly leer = (): EstadoEdicion => this.#estado

  readonly cambiar: Cambiar = (cambio, clave) => {
    if (this.#relevo) this.#relevo.cambiar(cambio, clave)
    else this.#seguirCon(aplicarCambio(this.#estado.historial, cambio, clave))
  }

  /**
   * Hands over to the editor that this page has opened since. A photo that was sent from here may arrive only now, and
   * would be somebody else's change there.
   */
  relevar(relevo: EdicionSitio): void {
    this.#relevo = relevo
  }

  readonly deshacer = (): void => this.#seguirCon(deshacer(this.#estado.historial))

  readonly rehacer = (): void => this.#seguirCon(rehacer(this.#estado.historial))

  /** Sends at once what still waits; true once everything is stored. */
  readonly vaciar = (): Promise<boolean> => this.#cadena.vaciar()

  /** What would be lost if the page ended now. */
  get sinGuardar(): SinGuardar | null {
    if (this.#estado.guardado === 'listo') return null
    const { presente } = this.#estado.historial
    return { sitio: presente, visto: this.#sitio.visto, enviados: this.#enviados }
  }

  /** Shows the design to the public. What is edited meanwhile is a new draft. */
  publicar(): Promise<boolean> {
    // What the person has looked at, even if its turn comes after further edits.
    const enviado = this.#estado.historial.presente
    return this.#enTurno(async () => {
      const normalizado = normalizarSitio(enviado)
      this.#enviar(normalizado)
      const publicado = await this.#sitio.publicarSitio(normalizado)
      this.#enviados = []
      this.#poner({ publicado: leerSitio(publicado), hayBorrador: false })
      return enviado
    })
  }

  /** Goes back to what is published, without a step back from there: what gave way is among the versions. */
  async descartar(): Promise<boolean> {
    await this.vaciar()
    return this.#enTurno(async () => {
      await this.#sitio.descartarBorrador()
      const { publicado } = this.#estado
      this.#poner({ hayBorrador: false })
      this.#seguirCon(historialInicial(publicado ?? this.#plantilla))
      return publicado
    })
  }

  /** Puts a version into the editor, as a step that can be taken back. What was there becomes a version. */
  async restaurar(version: Pick<VersionSitio, 'id' | 'sitio'>): Promise<boolean> {
    await this.vaciar()
    const restaurado = await conFotosPublicas(apiSitioIA, leerSitio(version.sitio as DocumentoSitio))
    return this.#enTurno(async () => {
      const guardado = leerSitio(await this.#sitio.restaurarVersion(version))
      this.#poner({ hayBorrador: true })
      this.cambiar(() => restaurado)
      return guardado
    })
  }

  /**
   * Ends a conflict by going on with one of the two designs. Both are versions then, and the other one a step back for
   * this editor.
   */
  resolver(conservar: 'propio' | 'ajeno'): Promise<boolean> {
    return this.#enTurno(async () => {
      const guardado = await cargarEstadoSitio(this.#empresa)
      const ajeno = documentoDe(guardado, this.#plantilla)
      const propio = this.#estado.historial.presente
      // Both: a step back later would put the one that was left over the one that was chosen.
      if (guardado.borrador) await apartarSitio(guardado.borrador)
      await apartarSitio(propio)
      this.#sitio = new SitioGuardado(this.#empresa, guardado)
      this.#poner({
        publicado: guardado.publicado && leerSitio(guardado.publicado),
        hayBorrador: guardado.borrador !== null,
        fallo: null,
      })
      this.cambiar(() => ajeno)
      if (conservar === 'propio') this.cambiar(() => propio)
      return ajeno
    })
  }

  /** Leaves the question for later: it comes again with the next change. */
  readonly posponer = (): void => this.#poner({ fallo: 'rechazo' })

  #enviar(sitio: Sitio): void {
    this.#enviados = [...this.#enviados, sitio].slice(-3)
  }

  /** False when somebody else was there first; whatever else fails is thrown. */
  async #enTurno(escribir: () => Promise<Sitio | null>): Promise<boolean> {
    try {
      await this.#cadena.enTurno(escribir)
      return true
    } catch (causa) {
      if (!(causa instanceof ErrorDeSitio && causa.motivo === 'cambiado')) throw causa
      this.#poner({ fallo: 'cambiado' })
      return false
    }
  }

  #seguirCon(historial: HistorialSitio): void {
    if (historial === this.#estado.historial) return
    this.#poner({ historial })
    this.#cadena.cambiar(historial.presente)
  }

  #poner(cambio: Partial<EstadoEdicion>): void {
    this.#estado = { ...this.#estado, ...cambio }
    this.#oyentes.avisar()
  }
}

function documentoDe({ borrador, publicado }: EstadoSitio, plantilla: Sitio): Sitio {
  const guardado = borrador ?? publicado
  return guardado ? leerSitio(guardado) : plantilla
}
