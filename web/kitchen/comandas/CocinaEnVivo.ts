import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { abrirCanal, type Cambio } from '@/core/cambios/abrirCanal.ts'
import { borradosDeTabla, cambiosDeTabla, filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera, siTarda } from '@/core/conexion/limiteDeEspera.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'
import { type Noticia, pedidosQueCambiaron } from '@/core/pedidos/pedidosQueCambiaron.ts'
import { armarComandas, porAntiguedad } from '@/kitchen/comandas/armarComandas.ts'
import type {
  ComandaPantalla,
  PedidoCocina,
  PlatilloCancelado,
  RondaTerminada,
} from '@/kitchen/comandas/ComandaPantalla.ts'
import { conservarIguales } from '@/kitchen/comandas/conservarIguales.ts'
import { leerCancelados, leerConCompras, leerPedidos, leerTerminadas } from '@/kitchen/comandas/leerCocina.ts'
import { programadorRecarga } from '@/kitchen/comandas/programadorRecarga.ts'
import {
  type Memoria,
  pedidosPerdidos,
  revisarTablero,
  SIN_MEMORIA,
} from '@/kitchen/comandas/revisarTablero.ts'
import { rondasTerminadas } from '@/kitchen/comandas/rondasTerminadas.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Oyentes } from '@/ui/Oyentes.ts'

export const ENTRE_CONSULTAS_MS = 20_000
/** The pause before the next read after a dish was crossed off: often another one follows. */
const TRAS_TACHAR_MS = 500
/** A read that began before a tick arrived must not take it back. */
const GRACIA_TACHADO_MS = 2_000
const REVISA_LA_CONEXION = { descripcion: 'Revisa la conexión e intenta de nuevo.' }

interface EstadoCocina {
  readonly comandas: readonly ComandaPantalla[]
  readonly tachados: ReadonlySet<string>
  /** The last read failed; what is shown is older. */
  readonly fallo: boolean
  /** Milliseconds since 1970; null while nothing was read yet, and nobody knows whether there is work. */
  readonly actualizadaEn: number | null
  /** The change feed is open. Without it the kitchen asks every 20 seconds. */
  readonly enTiempoReal: boolean
}

/** The branch's orders as the device last read them. */
interface CopiaCocina {
  readonly pedidos: readonly PedidoCocina[]
  readonly terminadas: readonly string[]
  /** Milliseconds since 1970. */
  readonly leidosEn: number
}

/** Longer ago than this another evening may have begun. */
const VIDA_DE_COPIA_MS = 3 * 3_600_000

interface Oyente {
  alLlegar(nuevas: readonly ComandaPantalla[]): void
  alCancelar(cancelados: readonly PlatilloCancelado[]): void
}

/** Keeps a branch's rounds for one station, from its sign-in to its sign-out, and writes down what the kitchen does. */
export class CocinaEnVivo {
  readonly branchId: string
  #oyente: Oyente | null = null
  readonly #oyentes = new Oyentes()
  #estado: EstadoCocina = {
    comandas: [],
    tachados: new Set(),
    fallo: false,
    actualizadaEn: null,
    enTiempoReal: true,
  }
  #memoria: Memoria = SIN_MEMORIA
  #vuelta = 0
  /** The orders as last read. */
  #pedidos: readonly PedidoCocina[] = []
  #terminadas: ReadonlySet<string> | null = null
  /** What may have changed since the last read; null stands for anything. */
  #noticias: readonly (Noticia | null)[] = [null]
  /** When the write of a tick ended; infinite while it is under way. */
  readonly #escritos = new Map<string, number>()
  /** Rounds finished on this screen, with the moment at which that was written; infinite while it is under way. */
  readonly #listas = new Map<string, number>()
  readonly #descartadas = new Set<string>()
  #pedir: (esperaMs?: number) => void = () => {}

  constructor(branchId: string) {
    this.branchId = branchId
  }

  readonly leer = (): EstadoCocina => this.#estado

  readonly suscribir = this.#oyentes.suscribir

  readonly actualizar = (): void => this.#pedir(0)

  /** Follows the branch until the returned function is called. */
  readonly iniciar = (oyente: Oyente): (() => void) => {
    this.#oyente = oyente
    const programador = programadorRecarga(this.#ponerAlDia)
    this.#pedir = (esperaMs) => {
      this.#anotar(null)
      programador.pedir(esperaMs)
    }
    const ya = () => this.#pedir(0)
    const filtro = filtroSucursal(this.branchId)
    const alCambiar = (tabla: string, esperaMs?: number) => (cambio: Cambio) => {
      this.#anotar({ tabla, cambio })
      programador.pedir(esperaMs)
    }
    const escuchar = (tabla: string, esperaMs?: number) => ({
      suscripcion: cambiosDeTabla(tabla, filtro),
      alCambiar: alCambiar(tabla, esperaMs),
    })
    const escucharBorrados = (tabla: string) => ({
      suscripcion: borradosDeTabla(tabla),
      alCambiar: alCambiar(tabla),
    })
    const cerrarPedidos = abrirCanal(
      'kitchen-orders',
      [escuchar('orders'), escuchar('order_items'), escucharBorrados('order_items')],
      (estado) => {
        this.#cambiar({ enTiempoReal: estado === 'SUBSCRIBED' })
        if (estado === 'SUBSCRIBED') ya()
      },
    )
    const cerrarTachados = abrirCanal('kitchen-crossed', [
      escuchar('kitchen_crossed_items', TRAS_TACHAR_MS),
      escuchar('kitchen_completed_batches', TRAS_TACHAR_MS),
      escucharBorrados('kitchen_crossed_items'),
      escucharBorrados('kitchen_completed_batches'),
    ])
    const consulta = setInterval(ya, ENTRE_CONSULTAS_MS)
    const dejarLaRed = alVolverLaRed(ya)
    const alVerse = () => document.visibilityState === 'visible' && ya()
    document.addEventListener('visibilitychange', alVerse)
    ya()
    return () => {
      programador.detener()
      cerrarPedidos()
      cerrarTachados()
      clearInterval(consulta)
      dejarLaRed()
      document.removeEventListener('visibilitychange', alVerse)
    }
  }

  /** Reads the branch anew. It never throws: what is on the screen stays when the backend does not answer. */
  readonly cargarComandas = (): Promise<void> => {
    this.#anotar(null)
    return this.#ponerAlDia()
  }

  #anotar(noticia: Noticia | null): void {
    this.#noticias = [...this.#noticias, noticia]
  }

  readonly #ponerAlDia = async (): Promise<void> => {
    const vuelta = ++this.#vuelta
    try {
      const lectura = this.#refrescar(vuelta)
      if (this.#estado.actualizadaEn === null) siTarda(lectura, this.#mostrarCopia)
      await lectura
    } catch (causa) {
      console.error('[KDS] orders fetch error', causa)
      if (vuelta !== this.#vuelta) return
      this.#cambiar({ fallo: true })
      if (this.#estado.actualizadaEn === null) await this.#mostrarCopia()
    }
  }

  async #refrescar(vuelta: number): Promise<void> {
    const limite = limiteDeEspera()
    const empezo = Date.now()
    const noticias = this.#noticias
    const pedidos = await this.#leerPedidos(noticias, limite)
    if (vuelta !== this.#vuelta) return

    const ids = new Set(pedidos.map(({ id }) => id))
    const [conCompras, terminadas, pedidosCancelados] = await Promise.all([
      leerConCompras(pedidos, limite),
      noticias.some((noticia) => !noticia || noticia.tabla === 'kitchen_completed_batches')
        ? oLoAnterior(leerTerminadas(this.branchId, limite), this.#terminadas)
        : (this.#terminadas ?? new Set<string>()),
      this.#averiguarPerdidos(ids, limite),
    ])
    if (vuelta !== this.#vuelta) return

    this.#pedidos = pedidos
    this.#terminadas = terminadas
    this.#noticias = this.#noticias.slice(noticias.length)
    const tachados = tachadosDe(pedidos)
    const ahora = ahoraServidor()
    const copia: CopiaCocina = { pedidos, terminadas: [...terminadas], leidosEn: ahora }
    void guardarCopia(this.#claveDeCopia, copia)
    const { memoria, lista, nuevas, recienCancelados } = revisarTablero(this.#memoria, {
      comandas: armarComandas(pedidos, conCompras),
      pedidos: ids,
      tachados,
      terminadas,
      pedidosCancelados,
      descartadas: this.#descartadas,
      ahora,
    })
    this.#memoria = memoria
    this.#cambiar({
      comandas: conservarIguales(this.#estado.comandas, this.#sinLasListas(lista, empezo)),
      tachados: this.#conLosPropios(tachados, empezo),
      fallo: false,
      actualizadaEn: ahora,
    })
    if (nuevas.length > 0) this.#oyente?.alLlegar(nuevas)
    if (recienCancelados.length > 0) this.#oyente?.alCancelar(recienCancelados)
    const pendientes = lista.filter(
      ({ items, order_status }) => items.length > 0 && order_status === 'pendiente',
    )
    for (const p_order of new Set(pendientes.map(({ order_id }) => order_id))) {
      void rpcSeguro('kds_marcar_preparando', { p_order })
    }
  }

  /** A screen that is reloaded during an outage goes on with the rounds that it had. */
  readonly #mostrarCopia = async (): Promise<void> => {
    const copia = await leerCopia<CopiaCocina>(this.#claveDeCopia)
    if (!copia || this.#estado.actualizadaEn !== null) return
    const { pedidos, terminadas, leidosEn } = copia
    if (ahoraServidor() - leidosEn > VIDA_DE_COPIA_MS) return
    const tachados = tachadosDe(pedidos)
    const { memoria, lista } = revisarTablero(SIN_MEMORIA, {
      comandas: armarComandas(pedidos, null),
      pedidos: new Set(pedidos.map(({ id }) => id)),
      tachados,
      terminadas: new Set(terminadas),
      pedidosCancelados: new Set(),
      descartadas: this.#descartadas,
      ahora: leidosEn,
    })
    // What comes with the network is new to the cooks, and rings.
    this.#memoria = memoria
    this.#cambiar({ comandas: lista, tachados, actualizadaEn: leidosEn, fallo: true })
  }

  get #claveDeCopia(): string {
    return `cocina:comandas:${this.branchId}`
  }

  /**
   * Reads the orders that the notices are about and keeps the others as they were; reads all when a notice names none.
   */
  async #leerPedidos(
    noticias: readonly (Noticia | null)[],
    limite: AbortSignal,
  ): Promise<readonly PedidoCocina[]> {
    const conocidas = noticias.filter((noticia) => noticia !== null)
    const cambiados =
      conocidas.length === noticias.length ? pedidosQueCambiaron(conocidas, this.#pedidos) : null
    const leidos = await leerPedidos(this.branchId, cambiados, limite)
    if (!cambiados) return leidos
    return [...this.#pedidos.filter(({ id }) => !cambiados.has(id)), ...leidos].sort(porAntiguedad)
  }

  /** The orders that are gone from the screen because they were cancelled; null when nobody could tell. */
  async #averiguarPerdidos(
    pedidos: ReadonlySet<string>,
    limite: AbortSignal,
  ): Promise<ReadonlySet<string> | null> {
    const perdidos = pedidosPerdidos(this.#memoria, pedidos)
    if (perdidos.length === 0) return new Set()
    return leerCancelados(perdidos, limite).catch((causa) => {
      console.warn('[KDS] pedidos que ya no están', causa)
      return null
    })
  }

  /** Without the rounds that this screen has finished, and that a read which began before still takes for open. */
  #sinLasListas(leidas: readonly ComandaPantalla[], empezo: number): readonly ComandaPantalla[] {
    for (const [id, escrita] of this.#listas) if (escrita < empezo) this.#listas.delete(id)
    return leidas.filter(({ id }) => !this.#listas.has(id))
  }

  /** Ticks of this screen that the read may not have seen. */
  #conLosPropios(leidos: ReadonlySet<string>, empezo: number): ReadonlySet<string> {
    const tachados = new Set(leidos)
    for (const [id, escrito] of this.#escritos) {
      if (escrito < Math.min(empezo, Date.now() - GRACIA_TACHADO_MS)) this.#escritos.delete(id)
      else if (this.#estado.tachados.has(id)) tachados.add(id)
      else tachados.delete(id)
    }
    return tachados
  }

  readonly tacharPlatillo = async (id: string, tachado: boolean): Promise<void> => {
    // When a greasy finger presses twice, the second write could overtake the first.
    if (this.#escritos.get(id) === Number.POSITIVE_INFINITY) return
    const estaba = this.#estado.tachados.has(id)
    this.#escritos.set(id, Number.POSITIVE_INFINITY)
    this.#ponerTachado(id, tachado)
    const tabla = clienteBackend.from('kitchen_crossed_items')
    const escritura = tachado
      ? tabla.upsert({ order_item_id: id, branch_id: this.branchId }, SIN_REPETIR)
      : tabla.delete().eq('order_item_id', id)
    const { error } = await escritura.abortSignal(limiteDeEspera())
    if (!error) {
      this.#escritos.set(id, Date.now())
      const pedido = this.#pedidos.find(({ order_items }) => order_items.some((item) => item.id === id))
      if (pedido?.order_items.every((item) => this.#estado.tachados.has(item.id)))
        this.#avisarListo(pedido.id)
      return
    }
    console.warn('[KDS] platillo sin tachar', error.message)
    this.#ponerTachado(id, estaba)
    // Perhaps only the answer got lost: the next read tells. If that fails too, the screen says so.
    this.#escritos.delete(id)
    this.actualizar()
  }

  /** Finishes a round, or puts a cancelled one away. */
  readonly marcarListo = async (comanda: ComandaPantalla): Promise<void> => {
    const { id: batch_id, items } = comanda
    if (items.length === 0) return this.#descartar(batch_id)
    if (this.#listas.get(batch_id) === Number.POSITIVE_INFINITY) return
    const faltan = items.filter(({ id }) => !this.#estado.tachados.has(id))
    // The screen of an area shows a part of the round, and says nothing about the rest: another one may still be making it.
    const ronda = this.#estado.comandas.find(({ id }) => id === batch_id) ?? comanda
    // The round goes at once, however slow the line is: a quick cook presses for the next one before this one is written.
    this.#listas.set(batch_id, Number.POSITIVE_INFINITY)
    this.#quitar(batch_id)
    const limite = limiteDeEspera()
    const branch_id = this.branchId
    try {
      if (faltan.length > 0) {
        await insistir(() =>
          clienteBackend
            .from('kitchen_crossed_items')
            .upsert(
              faltan.map(({ id }) => ({ order_item_id: id, branch_id })),
              SIN_REPETIR,
            )
            .abortSignal(limite)
            .throwOnError(),
        )
      }
      if (ronda.items.length === items.length) {
        await insistir(() =>
          clienteBackend
            .from('kitchen_completed_batches')
            .insert({ batch_id, branch_id })
            .abortSignal(limite)
            .throwOnError(),
        )
      }
      this.#listas.set(batch_id, Date.now())
      this.#avisarListo(comanda.order_id)
      await this.cargarComandas()
    } catch (causa) {
      console.error('Error marking ticket as listo:', causa)
      avisar.error('No se pudo marcar como listo', REVISA_LA_CONEXION)
      this.#listas.delete(batch_id)
      // Not left to the next read, which may fail as well: nobody would cook what no screen shows.
      this.#cambiar({ comandas: [...this.#estado.comandas, ronda].sort(porAntiguedad) })
      // The write also fails when a dish was voided meanwhile: reading anew takes it off the card.
      this.actualizar()
    }
  }

  /** The finished rounds, also of orders that were charged; null when they could not be read. */
  readonly cargarTerminadas = async (enPantalla: ReadonlySet<string>): Promise<RondaTerminada[] | null> => {
    try {
      return rondasTerminadas(await leerPedidos(this.branchId, null, limiteDeEspera()), enPantalla)
    } catch (causa) {
      console.error('Error fetching completed tickets:', causa)
      return null
    }
  }

  /** Whether the round is open again. */
  readonly reabrirComanda = async (ronda: string): Promise<boolean> => {
    const limite = limiteDeEspera()
    try {
      await clienteBackend
        .from('kitchen_completed_batches')
        .delete()
        .eq('batch_id', ronda)
        .abortSignal(limite)
        .throwOnError()
      const { data: platillos } = await clienteBackend
        .from('order_items')
        .select('id')
        .eq('batch_id', ronda)
        .abortSignal(limite)
        .throwOnError()
      await clienteBackend
        .from('kitchen_crossed_items')
        .delete()
        .in(
          'order_item_id',
          platillos.map(({ id }) => id),
        )
        .abortSignal(limite)
        .throwOnError()
    } catch (causa) {
      console.error('Error reopening ticket:', causa)
      avisar.error('No se pudo reabrir la comanda', REVISA_LA_CONEXION)
      return false
    }
    await this.cargarComandas()
    return true
  }

  /** Has the customer's phone told that the order is ready, if it is. What cannot be told, his page says all the same. */
  #avisarListo(pedido: string): void {
    const suyo = this.#pedidos.find(({ id }) => id === pedido)
    if (!suyo?.customer_id || suyo.order_type === 'dine_in') return
    void invocarFuncion('avisar-listo', { sucursal: this.branchId, pedido })
  }

  #descartar(id: string): void {
    this.#descartadas.add(id)
    const { cancelados } = this.#memoria
    this.#memoria = { ...this.#memoria, cancelados: cancelados.filter(({ comanda }) => comanda.id !== id) }
    this.#quitar(id)
    // Only this screen knows of a `legacy-` round: the backend has no id for it.
    if (id.startsWith('legacy-')) return
    void clienteBackend
      .from('kitchen_completed_batches')
      .insert({ batch_id: id, branch_id: this.branchId })
      .then(({ error }) => {
        if (error) console.warn('[KDS] comanda cancelada sin registrar', error.message)
      })
  }

  #quitar(id: string): void {
    this.#cambiar({ comandas: this.#estado.comandas.filter((comanda) => comanda.id !== id) })
  }

  #ponerTachado(id: string, tachado: boolean): void {
    const tachados = new Set(this.#estado.tachados)
    if (tachado) tachados.add(id)
    else tachados.delete(id)
    this.#cambiar({ tachados })
  }

  #cambiar(cambios: Partial<EstadoCocina>): void {
    this.#estado = { ...this.#estado, ...cambios }
    this.#oyentes.avisar()
  }
}

const tachadosDe = (pedidos: readonly PedidoCocina[]): ReadonlySet<string> =>
  new Set(pedidos.flatMap(({ order_items }) => order_items.flatMap(({ id, tachado }) => (tachado ? id : []))))

const SIN_REPETIR = { onConflict: 'order_item_id', ignoreDuplicates: true }

/**
 * Writes once more when only the answer may have been lost. Told of a failure while the round leaves the screen all the
 * same, the kitchen would press again and finish the round that takes its place.
 */
async function insistir(escribir: () => PromiseLike<unknown>): Promise<void> {
  try {
    await escribir()
  } catch (causa) {
    if (!esErrorDeRed(causa)) throw causa
    await escribir()
  }
}

/**
 * What was read last time when this read fails: with an empty list instead, finished rounds would come back and ring.
 */
async function oLoAnterior<Leido>(lectura: Promise<Leido>, anterior: Leido | null): Promise<Leido> {
  try {
    return await lectura
  } catch (causa) {
    if (anterior === null) throw causa
    console.warn('[KDS] se sigue con lo último que se leyó', causa)
    return anterior
  }
}
