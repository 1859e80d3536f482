import { leerConexion } from '@/core/conexion/conexion.ts'
import { guardarCuentas, leerCuentasGuardadas } from '@/core/local/cuentasGuardadas.ts'
import { type Noticia, pedidosQueCambiaron } from '@/core/pedidos/pedidosQueCambiaron.ts'
import { pedidosTerminadosEnCocina } from '@/pos/cocina/pedidosTerminadosEnCocina.ts'
import { esCobroSinRegistrar, pedidosOfflinePendientes } from '@/pos/cola/consultasCola.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { agruparCuentas } from '@/pos/cuentas/agruparCuentas.ts'
import type { CuentaAbierta, PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { leerEntregas, leerPedidosAbiertos, type PedidosLeidos } from '@/pos/cuentas/leerPedidosAbiertos.ts'
import { aplicarColaAPedidos } from '@/pos/offline/aplicarColaAPedidos.ts'

/** The branch's open accounts as the device last saw them. */
export interface CopiaCuentas {
  readonly ordenes: readonly PedidoAbierto[]
  /** Full names by user id. */
  readonly meseros: Readonly<Record<string, string>>
  /** When they were asked for, in milliseconds since 1970. What this device did since is in its queue. */
  readonly leidosEn: number
}

/** What a load starts from, before the queue is laid over it. */
interface Partida extends PedidosLeidos {
  /** When all orders were read; some may have been read again since. */
  readonly leidosEn: number
  /** Orders that a driver has delivered; null while the backend has not said. */
  readonly entregados: ReadonlySet<string> | null
  /** Ids of the `delivery_assignments` by which those orders were delivered. */
  readonly asignaciones: readonly string[]
  readonly terminados: ReadonlySet<string> | null
}

/** The open orders themselves, and those that were last seen to wait for nothing from the kitchen. */
export interface PedidosDeSala {
  readonly pedidos: readonly PedidoAbierto[]
  readonly terminados: ReadonlySet<string>
}

interface Oyente {
  /** What others have charged on this device, and the backend has not booked. */
  leerCobrosDeOtros?(): Promise<readonly OperacionCola<'cobrar'>[]>
  /** The screen that messages in the log name. */
  readonly pantalla?: 'Caja' | 'Mesas'
  alCambiar(cuentas: readonly CuentaAbierta[], sala: PedidosDeSala): void
  /** A driver has handed these over since the last load. */
  alEntregar?(pedidos: readonly PedidoAbierto[]): void
}

const NADA: Partida = {
  pedidos: [],
  meseros: new Map(),
  entregados: null,
  asignaciones: [],
  terminados: null,
  leidosEn: 0,
}

/** Which orders to ask the backend about. */
type Cuales = 'todos' | ReadonlySet<string>

/**
 * The feed may lose a notice. The first one after this time has all orders read anew, and with them what was missed.
 */
const ENTRE_LECTURAS_ENTERAS_MS = 60_000

/**
 * Keeps one branch's open accounts. Loads may overlap; only what the latest one found is shown, because an older
 * answer that arrives late would bring back accounts already charged.
 */
export class CargadorCuentas {
  /** The backend is there, and did not answer the last question. */
  sinRespuesta = false
  readonly #branchId: string
  readonly #leerOps: () => readonly OperacionCola[]
  readonly #oyente: Oyente
  #vuelta = 0
  #instantanea: Partida | null = null
  /** When all orders were last read; 0 while nothing complete is there to which single orders could be added. */
  #enteraEn = 0
  #entregados: ReadonlySet<string> | null = null
  #terminados: ReadonlySet<string> | null = null
  #conocidos: ReadonlySet<unknown> = new Set()

  constructor(branchId: string, leerOps: () => readonly OperacionCola[], oyente: Oyente) {
    this.#branchId = branchId
    this.#leerOps = leerOps
    this.#oyente = oyente
  }

  /** Whether a deleted row belonged to what is shown; feeds tell of deletions in every branch. */
  muestra(id: unknown): boolean {
    return this.#conocidos.has(id)
  }

  /** Reads the branch anew where there is network; the device's copy and the queue do otherwise. */
  cargar(): Promise<readonly CuentaAbierta[]> {
    this.#vuelta++
    this.sinRespuesta = false
    this.#enteraEn = 0
    return this.#cargar(leerConexion().enLinea ? 'todos' : null)
  }

  /**
   * Reads anew the orders that the changes concern. Changes come all evening long, from every terminal, each about one
   * order.
   */
  async ponerAlDia(noticias: readonly Noticia[]): Promise<void> {
    const cambiados = pedidosQueCambiaron(noticias, this.#instantanea?.pedidos ?? [])
    if (!cambiados || !this.#sirveDeBase()) await this.cargar()
    else if (cambiados.size > 0) await this.#cargar(cambiados)
  }

  /** Lays the queue over what was read last. */
  recalcular(): Promise<readonly CuentaAbierta[]> {
    return this.#cargar(null)
  }

  /** Whether orders that are read anew can take their place among the others. */
  #sirveDeBase(): boolean {
    const { leidosEn, terminados } = this.#instantanea ?? NADA
    // Operations that arrived after the reading are still laid over it, and would bring back orders that have ended
    // meanwhile.
    const nadaHecho = this.#leerOps().every(({ hecho_en = 0 }) => hecho_en < leidosEn)
    const reciente = Math.abs(Date.now() - this.#enteraEn) < ENTRE_LECTURAS_ENTERAS_MS
    return nadaHecho && reciente && terminados !== null && leerConexion().enLinea
  }

  async #cargar(cuales: Cuales | null): Promise<readonly CuentaAbierta[]> {
    const vuelta = this.#vuelta
    const leida = cuales && (await this.#leer(cuales))
    if (cuales) this.sinRespuesta = !leida && leerConexion().enLinea
    // A reading that a later one has overtaken would put charged accounts back into the device's copy.
    if (leida && vuelta === this.#vuelta) {
      const { pedidos: ordenes, meseros, leidosEn } = leida
      const copia: CopiaCuentas = { ordenes, meseros: Object.fromEntries(meseros), leidosEn }
      void guardarCuentas(this.#branchId, copia)
    }
    const propia = leida
      ? { ...leida, ...(await this.#avance(leida, cuales)) }
      : (this.#instantanea ?? (await this.#leerCopia()))

    // If this fails, accounts that others have charged on this device look open.
    const cobrosDeOtros = await this.#oyente.leerCobrosDeOtros?.().catch(() => undefined)
    // A run that has read nothing from the backend takes what another one has brought meanwhile: with the copy that it
    // began from, a table that was charged since would be open again.
    const partida: Partida = leida ? propia : (this.#instantanea ?? propia)
    // The queue is read only now: what this till did while the backend was being asked is to stay done.
    const ops = this.#leerOps()
    const pedidos = aplicarColaAPedidos(partida.pedidos, ops, partida.leidosEn)
    const cuentas = agruparCuentas(pedidos, {
      ...partida,
      cobrosDeOtros,
      cobrosSinRegistrar: ops.filter(esCobroSinRegistrar),
      meseros: new Map([...nombresEnCola(ops), ...partida.meseros]),
    })
    if (vuelta !== this.#vuelta) return cuentas
    // A device that remembers nothing waits for the backend: no accounts at all would make every table look free.
    if (partida === NADA && leerConexion().enLinea) return cuentas

    if (cuales) this.#enteraEn = leida?.leidosEn ?? 0
    this.#instantanea = partida
    this.#conocidos = new Set([
      ...pedidos.flatMap(({ id, order_items }) => [id, ...order_items.map((renglon) => renglon.id)]),
      ...partida.asignaciones,
    ])
    const antes = this.#entregados
    this.#entregados = partida.entregados
    const recientes = pedidos.filter(({ id }) => antes && partida.entregados?.has(id) && !antes.has(id))
    if (recientes.length > 0) this.#oyente.alEntregar?.(recientes)
    if (leida && partida.terminados) this.#terminados = partida.terminados
    this.#oyente.alCambiar(cuentas, { pedidos, terminados: this.#terminados ?? new Set() })
    return cuentas
  }

  /** What the backend says of these orders, with what it said before of the others. */
  async #leer(cuales: Cuales): Promise<Partida | null> {
    const leidosEn = Date.now()
    if (cuales === 'todos') {
      const leidos = await leerPedidosAbiertos(this.#branchId)
      return leidos && { ...NADA, ...leidos, leidosEn }
    }
    const leidos = await leerPedidosAbiertos(this.#branchId, cuales, this.#instantanea?.meseros)
    if (!leidos || !this.#instantanea) return null
    const otros = this.#instantanea.pedidos.filter(({ id }) => !cuales.has(id))
    const pedidos = [...otros, ...leidos.pedidos].sort(
      (uno, otro) => Date.parse(uno.created_at) - Date.parse(otro.created_at),
    )
    return { ...this.#instantanea, pedidos, meseros: leidos.meseros }
  }

  /** How far the orders that were just read have come, in the kitchen and on the road. */
  async #avance(
    { pedidos, leidosEn, entregados, asignaciones, terminados }: Partida,
    cuales: Cuales | null,
  ): Promise<Pick<Partida, 'entregados' | 'asignaciones' | 'terminados'>> {
    const ops = this.#leerOps()
    const soloAqui = pedidosOfflinePendientes(ops)
    const conocidosAlla = aplicarColaAPedidos(pedidos, ops, leidosEn).filter(
      ({ id }) => !soloAqui.has(id) && esDe(cuales, id),
    )
    const deOtros = (ids: Iterable<string>) => [...ids].filter((id) => !esDe(cuales, id))
    const [entregas, enCocina] = await Promise.all([
      leerEntregas(conocidosAlla),
      this.#enCocina(conocidosAlla),
    ])
    return {
      // Kept when the read fails: forgotten, the deliveries would all be announced again by the next one.
      entregados: entregas ? new Set([...deOtros(entregados ?? []), ...entregas.pedidos]) : this.#entregados,
      asignaciones: [...asignaciones, ...(entregas?.asignaciones ?? [])],
      terminados: enCocina && new Set([...deOtros(terminados ?? []), ...enCocina]),
    }
  }

  async #enCocina(pedidos: readonly PedidoAbierto[]): Promise<ReadonlySet<string> | null> {
    try {
      return await pedidosTerminadosEnCocina(pedidos)
    } catch (causa) {
      // The orders' own status still tells most of it.
      console.error(`[${this.#oyente.pantalla ?? 'Caja'}] no se pudo revisar cocina`, causa)
      return null
    }
  }

  async #leerCopia(): Promise<Partida> {
    const copia = await leerCuentasGuardadas<CopiaCuentas>(this.#branchId)
    if (!copia) return NADA
    const { ordenes: pedidos, meseros, leidosEn } = copia
    return { ...NADA, pedidos, meseros: new Map(Object.entries(meseros)), leidosEn }
  }
}

const esDe = (cuales: Cuales | null, id: string): boolean => cuales === 'todos' || cuales?.has(id) === true

function nombresEnCola(ops: readonly OperacionCola[]): [string, string][] {
  return ops.flatMap((op) => {
    if (op.tipo !== 'crear_pedido' && op.tipo !== 'agregar_ronda') return []
    const { mesero_id, mesero_nombre } = op.payload
    return mesero_id && mesero_nombre ? [[mesero_id, mesero_nombre]] : []
  })
}
