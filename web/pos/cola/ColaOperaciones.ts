import type { Almacen } from '@/core/local/Almacen.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { dependenciasDe, type OperacionNueva } from '@/pos/cola/dependencias.ts'
import type { EstadoCola, OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { traducirIds } from '@/pos/cola/traducirIds.ts'

/** Accepted operations stay this long: a screen that loads meanwhile still finds their ids. */
const CONSERVAR_HECHAS_MS = 6 * 3_600_000
/** A charge that the managers look into: nobody eats longer than that at one table. */
const CONSERVAR_DIFERENCIAS_MS = 24 * 3_600_000
/**
 * Operations that a screen sent by itself are only of use here until the accounts are read again, which is soon. Those
 * of a whole evening would make each further sale slower, since the queue is written as one piece.
 */
const CONSERVAR_DIRECTAS_MS = 15 * 60_000

const VACIA: EstadoCola = { ops: [], mapa: {}, secuencia: 0 }

/** What may change in an operation once it is captured. */
type CambiosOperacion = Partial<
  Pick<
    OperacionCola,
    | 'tipo'
    | 'payload'
    | 'intentos'
    | 'estado'
    | 'error'
    | 'pista'
    | 'siguiente_intento'
    | 'espera_larga'
    | 'hecho_en'
    | 'conflicto_id'
    | 'conflicto_pendiente'
  >
>

/** What the caller may have fixed already, for instance because a first attempt carried the id. */
export interface OrigenOperacion {
  readonly op_id?: string
  readonly client_ts?: string
  /**
   * `directo` while a screen sends it by itself; `hecho` when the backend has it already: screens that cannot read it again
   * go by what the queue holds.
   */
  readonly estado?: 'directo' | 'pendiente' | 'hecho'
}

/**
 * One person's queue in one branch. All tabs of the browser share it: each change is made to what is stored at that
 * moment, in one step with its writing, and the others hear of it.
 */
export class ColaOperaciones {
  estado: EstadoCola = VACIA
  cargada: Promise<void> | null = null
  readonly oyentes = new Set<() => void>()
  readonly almacen: Almacen
  readonly llave: string
  readonly reloj: () => number
  readonly #pestanas: BroadcastChannel | null

  constructor(almacen: Almacen, llave: string, reloj: () => number = Date.now) {
    this.almacen = almacen
    this.llave = llave
    this.reloj = reloj
    this.#pestanas = globalThis.BroadcastChannel ? new BroadcastChannel(`tavrix-${llave}`) : null
    // If the reading fails, the queue is read again before the next sending.
    if (this.#pestanas) this.#pestanas.onmessage = () => void this.releer().catch(() => {})
  }

  get ops(): readonly OperacionCola[] {
    return this.estado.ops
  }

  get mapa(): Readonly<Record<string, string>> {
    return this.estado.mapa
  }

  /** Once it resolves, `ops` shows what is stored. */
  cargar(): Promise<void> {
    this.cargada ??= this.releer().catch((causa) => {
      console.error('[cola] no se pudo leer la cola', causa)
      this.cargada = null
      throw causa
    })
    return this.cargada
  }

  /** Takes over what other tabs have written. */
  async releer(): Promise<void> {
    const guardado = completar(await this.almacen.get<Partial<EstadoCola>>(this.llave))
    this.#publicar({ ...guardado, ops: guardado.ops.map(sinEnvioEnCurso) })
  }

  readonly suscribir = (oyente: () => void): (() => void) => {
    this.oyentes.add(oyente)
    return () => this.oyentes.delete(oyente)
  }

  /** `cambio` gets what is stored, not what this tab last saw. Nothing is shown before it is written. */
  async cambiar(cambio: (estado: EstadoCola) => EstadoCola): Promise<EstadoCola> {
    let nuevo = this.estado
    await this.almacen.cambiar<Partial<EstadoCola>>(this.llave, (guardado) => {
      nuevo = cambio(completar(guardado))
      return nuevo
    })
    this.#publicar(nuevo)
    this.#pestanas?.postMessage(null)
    return nuevo
  }

  /** Adds an operation. One under the same id is replaced, unless the backend has it already. */
  async encolar(
    nueva: OperacionNueva,
    { op_id = nuevoUuid(), client_ts, estado: inicial = 'pendiente' }: OrigenOperacion = {},
  ): Promise<OperacionCola> {
    const hecha = inicial === 'hecho'
    const { ops } = await this.cambiar((estado) => {
      if (estado.ops.some((otra) => otra.op_id === op_id && otra.estado === 'hecho')) return estado
      const otras = estado.ops.filter((otra) => otra.op_id !== op_id)
      const secuencia = estado.secuencia + 1
      // The screen may still use this device's ids for orders that have arrived meanwhile.
      const traducida = traducirIds(nueva, estado.mapa)
      const op = {
        ...traducida,
        op_id,
        depende_de: dependenciasDe(otras, traducida),
        client_ts: client_ts ?? new Date(this.reloj()).toISOString(),
        secuencia,
        intentos: 0,
        estado: inicial,
        error: null,
        ...(hecha && { hecho_en: this.reloj() }),
      } as OperacionCola
      const corte = this.reloj() - CONSERVAR_DIRECTAS_MS
      // Only a new arrival clears out old ones: without network the accounts may be of a reading that was long ago, and
      // still need them.
      const sobra = ({ intentos, hecho_en = corte }: OperacionCola) =>
        hecha && intentos === 0 && hecho_en < corte
      return { ...estado, ops: [...otras.filter((otra) => !sobra(otra)), op], secuencia }
    })
    return ops.findLast((op) => op.op_id === op_id) as OperacionCola
  }

  /** Forgets an operation that a screen was sending by itself, when it ended without the queue. */
  async soltar(opId: string): Promise<void> {
    const suya = ({ op_id, estado }: OperacionCola) => op_id === opId && estado === 'directo'
    if (!this.ops.some(suya)) return
    await this.cambiar((estado) => ({ ...estado, ops: estado.ops.filter((op) => !suya(op)) }))
  }

  /**
   * Queues an operation that a screen was sending by itself. It may have got through, but sent again it counts once.
   */
  async retomar(opId: string): Promise<void> {
    await this.cambiar((estado) => ({
      ...estado,
      ops: estado.ops.map((op) =>
        op.op_id === opId && op.estado === 'directo' ? { ...op, estado: 'pendiente' } : op,
      ),
    }))
  }

  /**
   * Changes an operation and gives it as it then stands; null when it is no longer in the queue. One that has arrived
   * stays as it is: without browser locks two tabs may send it at once, and the slower one must not call it back.
   */
  async actualizar(opId: string, cambios: CambiosOperacion): Promise<OperacionCola | null> {
    const { ops } = await this.cambiar((estado) => cambiarOperacion(estado, opId, cambios))
    const op = ops.find(({ op_id }) => op_id === opId)
    return op && op.estado !== 'hecho' ? op : null
  }

  /**
   * Marks an operation as arrived, in one step with the ids that the backend gave: without them, operations that depend
   * on it would name records that do not exist. `ids` has the backend's ids by the device's.
   */
  async aceptar(
    opId: string,
    datos: Pick<CambiosOperacion, 'intentos' | 'hecho_en'>,
    ids: Readonly<Record<string, string>> = {},
  ): Promise<void> {
    const nuevos = Object.fromEntries(
      Object.entries(ids).filter(([propio, suyo]) => propio && suyo && propio !== suyo),
    )
    await this.cambiar((estado) => {
      const aceptado = cambiarOperacion(estado, opId, { ...datos, estado: 'hecho', error: null })
      return {
        ...aceptado,
        ops: traducirIds(aceptado.ops, nuevos),
        mapa: { ...estado.mapa, ...nuevos },
      }
    })
  }

  async quitar(opIds: Iterable<string>): Promise<void> {
    const fuera = new Set(opIds)
    await this.cambiar((estado) => ({ ...estado, ops: estado.ops.filter(({ op_id }) => !fuera.has(op_id)) }))
  }

  /** Drops operations that ended long ago. */
  async limpiar(): Promise<void> {
    const ahora = this.reloj()
    const terminoAntes = ({ hecho_en = 0 }: OperacionCola, plazo: number) => hecho_en < ahora - plazo
    const sobra = (op: OperacionCola) =>
      (op.estado === 'hecho' && terminoAntes(op, CONSERVAR_HECHAS_MS)) ||
      (op.estado === 'diferencia' && terminoAntes(op, CONSERVAR_DIFERENCIAS_MS))
    if (!this.ops.some(sobra)) return
    await this.cambiar((estado) => ({ ...estado, ops: estado.ops.filter((op) => !sobra(op)) }))
  }

  cerrar(): void {
    this.#pestanas?.close()
  }

  #publicar(estado: EstadoCola): void {
    this.estado = estado
    for (const oyente of this.oyentes) {
      try {
        oyente()
      } catch (causa) {
        console.error('[cola] falló un oyente', causa)
      }
    }
  }
}

function completar(guardado: Partial<EstadoCola> | undefined): EstadoCola {
  return { ...VACIA, ...guardado }
}

function cambiarOperacion(estado: EstadoCola, opId: string, cambios: CambiosOperacion): EstadoCola {
  const ops = estado.ops.map((op) =>
    op.op_id === opId && op.estado !== 'hecho' ? ({ ...op, ...cambios } as OperacionCola) : op,
  )
  return { ...estado, ops }
}

/** The page that was sending the operation may be gone, so it waits again. Sent twice, it counts once. */
function sinEnvioEnCurso(op: OperacionCola): OperacionCola {
  return op.estado === 'enviando' ? { ...op, estado: 'pendiente' } : op
}
