import { agrupar } from '@/core/colecciones/agrupar.ts'
import { porAntiguedad } from '@/kitchen/comandas/armarComandas.ts'
import type {
  CabezaDeComanda,
  ComandaPantalla,
  PlatilloCancelado,
  PlatilloCocina,
} from '@/kitchen/comandas/ComandaPantalla.ts'

const VIDA_CANCELADO_MS = 10 * 60_000

interface PlatilloVisto {
  readonly item: PlatilloCocina
  readonly comanda: CabezaDeComanda
}

/** What a screen knows of the last time that it looked. */
export interface Memoria {
  /** The dishes of the active rounds, by their ids. */
  readonly platillos: ReadonlyMap<string, PlatilloVisto>
  /** The active rounds. */
  readonly vistas: ReadonlySet<string>
  readonly cancelados: readonly PlatilloCancelado[]
  /** Nothing was seen yet, so nothing is new. */
  readonly sinVer: boolean
}

export const SIN_MEMORIA: Memoria = {
  platillos: new Map(),
  vistas: new Set(),
  cancelados: [],
  sinVer: true,
}

/** What the backend holds now. */
export interface Lectura {
  /** Every round of the orders that were read. */
  readonly comandas: readonly ComandaPantalla[]
  readonly pedidos: ReadonlySet<string>
  readonly tachados: ReadonlySet<string>
  readonly terminadas: ReadonlySet<string>
  /** The cancelled ones among the orders that were there before and are not now; null when nobody could tell. */
  readonly pedidosCancelados: ReadonlySet<string> | null
  /** Cancelled rounds that somebody has put away on this screen. */
  readonly descartadas: ReadonlySet<string>
  readonly ahora: number
}

interface Revision {
  readonly memoria: Memoria
  readonly lista: readonly ComandaPantalla[]
  readonly nuevas: readonly ComandaPantalla[]
  /** What the kitchen has to be told to stop. */
  readonly recienCancelados: readonly PlatilloCancelado[]
}

/** The orders of which a screen has shown dishes and that were not read any more. */
export function pedidosPerdidos({ platillos }: Memoria, pedidos: ReadonlySet<string>): string[] {
  const antes = new Set(Array.from(platillos.values(), ({ comanda }) => comanda.order_id))
  return [...antes].filter((id) => !pedidos.has(id))
}

/** Compares what a kitchen had on its screen with what there is now. */
export function revisarTablero(memoria: Memoria, lectura: Lectura): Revision {
  const { comandas, tachados, terminadas, descartadas, ahora } = lectura
  const activas = comandas
    .filter(({ id, items }) => !terminadas.has(id) && items.some((item) => !tachados.has(item.id)))
    .sort(porAntiguedad)
  const idsActivas = new Set(activas.map(({ id }) => id))

  const cerrada = (id: string) => terminadas.has(id) || descartadas.has(id)
  const recienSalidas = new Set(
    comandas.map(({ id }) => id).filter((id) => memoria.vistas.has(id) && !idsActivas.has(id)),
  )
  const detectados = detectarCancelados(memoria, lectura).filter(({ comanda }) => !cerrada(comanda.id))
  const anteriores = memoria.cancelados.filter(
    ({ comanda, canceladoEn }) =>
      !cerrada(comanda.id) && !recienSalidas.has(comanda.id) && canceladoEn > ahora - VIDA_CANCELADO_MS,
  )
  const yaDichos = new Set(anteriores.map(({ id }) => id))
  const recienCancelados = detectados.filter(({ id }) => !yaDichos.has(id))
  const cancelados = [...anteriores, ...recienCancelados]

  const platillos = new Map<string, PlatilloVisto>()
  for (const { items, cancelados: _, ...comanda } of activas) {
    for (const item of items) platillos.set(item.id, { item, comanda })
  }
  if (!lectura.pedidosCancelados) {
    // Nobody could tell which orders were cancelled, so their dishes are kept for the next look: forgotten now, a
    // cancelled order would never be announced.
    for (const [id, visto] of memoria.platillos) {
      if (!lectura.pedidos.has(visto.comanda.order_id)) platillos.set(id, visto)
    }
  }
  return {
    memoria: { platillos, vistas: idsActivas, cancelados, sinVer: false },
    lista: unirCancelados(activas, cancelados),
    nuevas: memoria.sinVer ? [] : activas.filter(({ id }) => !memoria.vistas.has(id)),
    recienCancelados,
  }
}

/**
 * Dishes of which fewer are wanted than the screen has shown. One that left the screen for another reason is not
 * cancelled.
 */
function detectarCancelados(
  { platillos }: Memoria,
  { comandas, pedidos, pedidosCancelados, ahora }: Lectura,
): PlatilloCancelado[] {
  const actuales = new Map(comandas.flatMap(({ items }) => items.map((item) => [item.id, item] as const)))
  return Array.from(platillos.values()).flatMap(({ item, comanda }) => {
    const cancelado = (id: string, cantidad: number) => [{ id, item, cantidad, comanda, canceladoEn: ahora }]
    const actual = actuales.get(item.id)
    if (actual) {
      const menos = item.quantity - actual.quantity
      return menos > 0 ? cancelado(`${item.id}~${item.quantity}-${actual.quantity}`, menos) : []
    }
    const loQuitaron = pedidos.has(comanda.order_id) || pedidosCancelados?.has(comanda.order_id)
    return loQuitaron ? cancelado(item.id, item.quantity) : []
  })
}

/** Puts cancelled dishes on the card of their round. Where that round is gone, they get a card of their own. */
export function unirCancelados(
  activas: readonly ComandaPantalla[],
  cancelados: readonly PlatilloCancelado[],
): ComandaPantalla[] {
  const porComanda = agrupar(cancelados, ({ comanda }) => comanda.id)
  const conLosSuyos = activas.map((comanda) => {
    const suyos = porComanda.get(comanda.id)
    porComanda.delete(comanda.id)
    return suyos ? { ...comanda, cancelados: suyos } : comanda
  })
  const huerfanas = Array.from(porComanda.values(), (suyos) => ({
    ...suyos[0].comanda,
    items: [],
    cancelados: suyos,
  }))
  return [...conLosSuyos, ...huerfanas].sort(porAntiguedad)
}
