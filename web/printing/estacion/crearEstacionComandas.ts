import { siLlega } from '@/core/conexion/limiteDeEspera.ts'
import type { Comanda } from '@/printing/Comanda.ts'
import { anchoLineaDe, destinoDeImpresora } from '@/printing/comandera/impresoraConfig.ts'
import type { ComandaReciente } from '@/printing/EstacionComandas.ts'
import {
  AREA_GENERAL,
  type ConfigEstacion,
  impresoraDeRelevo,
  type ParteComanda,
  repartirPorArea,
} from '@/printing/estacion/repartirPorArea.ts'
import {
  agruparRondas,
  comandaAlDia,
  comandaDeRonda,
  instante,
  type RenglonDePedido,
  type RondaCocina,
} from '@/printing/estacion/rondas.ts'
import { claveDeEstacion } from '@/printing/estacion/rondasDeEsteEquipo.ts'
import type { ResultadoImpresion } from '@/printing/imprimirComanda.ts'

/**
 * Each look goes back this far: a transaction that began earlier may show its lines later than others, and guests may take
 * back what has been on paper for five minutes.
 */
const REPASO_MS = 360_000
/** After a longer pause the kitchen has long been told by other means. */
const PAUSA_MAXIMA_MS = 900_000
const ESPERA_A_OTRA_PC_MS = 45_000
/**
 * A longer line than this has piled up during an outage, and prints one ticket a second: the cash-register app takes 60
 * jobs in ten seconds.
 */
const MUCHAS = 20
const ENTRE_MUCHAS_MS = 1_000
const HECHAS = 600
const RECIENTES = 12
/**
 * How far a station looks back that has never run here. Whoever opens a till because nobody printed an order finds it on
 * the list.
 */
const ANTES_DE_ESTRENAR_MS = 3_600_000
/** Nobody still waits for a dish that was ordered longer ago than this. */
const VIDA_DE_PEDIDO_MS = 3 * 3_600_000

/** A ticket that has waited longer for its printer is read again: its guests may have left. */
const VIGENCIA_MS = 5_000

/** The error of a ticket of which nothing is wanted any more. */
export const SE_CANCELO = 'Se canceló: ya no hay nada que preparar'
/** The error of a ticket that nobody has tried to print. */
export const LLEGO_APAGADA = 'Llegó mientras la comandera estaba apagada'
const QUIZA_REPETIDA = 'No se supo si ya había salido: revisa que no esté repetida'

export interface OpcionesDeEstacion {
  readonly branchId: string
  /** Where the station keeps its state, so that the next page goes on where this one ends. */
  readonly almacen?: { get(clave: string): string | null; set(clave: string, texto: string): void }
  readonly config: () => ConfigEstacion
  /** Has the printers and areas read anew, so that `config` gives them. */
  readonly ponerAlDia?: () => Promise<unknown>
  /** The order lines of the branch that have arrived since `desde`, oldest first. */
  readonly cargar: (desde: string) => Promise<readonly RenglonDePedido[]>
  /** All lines of one round. */
  readonly releer: (ronda: string) => Promise<readonly RenglonDePedido[]>
  readonly meseros: (ids: readonly string[]) => Promise<ReadonlyMap<string, string>>
  /**
   * Asks the backend for a part of a round. Of all stations that ask, one hears `si`, and the others `ocupada` until
   * that one has told how it went; `sin_rpc` when the backend cannot decide. `avisada`: this station knows that the part may
   * be on paper already. `renglones`: the lines of the part, by which the backend knows it again under another area.
   */
  readonly reclamar: (
    ronda: string,
    areaId: string,
    avisada: boolean,
    renglones: readonly string[],
  ) => Promise<'si' | 'no' | 'ocupada' | 'error' | 'sin_rpc'>
  readonly confirmar: (ronda: string, areaId: string, resultado: ResultadoImpresion) => Promise<unknown>
  readonly imprimir: (comanda: Comanda, destino: string, anchoLinea: number) => Promise<ResultadoImpresion>
  readonly alTerminar?: (reciente: ComandaReciente) => void
  /** Called once with each ticket that is on paper when its guest cancels the order. */
  readonly alCancelar?: (comanda: Comanda) => void
  readonly ahora?: () => number
}

interface EstadoEstacionComandas {
  readonly desde: string
  /**
   * Until when the station was off (milliseconds since 1970), if for too long to print by itself what came meanwhile.
   */
  readonly apagadaHasta: number
  readonly visto: number
  readonly hechas: readonly string[]
  readonly recientes: readonly ComandaReciente[]
  /** Parts that are at the printer. */
  readonly empezadas: readonly string[]
  /** Parts that wait to be printed, each with the time since when. */
  readonly esperas: readonly (readonly [string, number])[]
}

export type MotorComandas = ReturnType<typeof crearEstacionComandas>

/** Prints each round of the branch once: every part of it on its area's printer, by one of the stations that run. */
export function crearEstacionComandas(opciones: OpcionesDeEstacion) {
  const { almacen, ahora = Date.now } = opciones
  const clave = claveDeEstacion(opciones.branchId)
  const guardado = leerEstado(almacen?.get(clave))
  let recientes = recortar(guardado?.recientes ?? [])
  const sigue = guardado && ahora() - guardado.visto <= PAUSA_MAXIMA_MS ? guardado : null
  let apagadaHasta = sigue ? sigue.apagadaHasta : ahora()
  let desde = guardado
    ? Math.max(instante(guardado.desde), ahora() - VIDA_DE_PEDIDO_MS)
    : ahora() - ANTES_DE_ESTRENAR_MS
  let hechas = new Set(guardado?.hechas)
  let activa = true
  const empezadas = new Set<string>()
  /**
   * Parts that were at the printer of a page that has ended, or of a till that has fallen silent: perhaps they are on
   * paper.
   */
  const interrumpidas = new Set(sigue?.empezadas)

  /** Since when parts wait to be printed, here or by the computer that has their printer. */
  const esperas = new Map(sigue?.esperas)
  /** Parts in line for a printer. */
  const enFila = new Set<string>()
  /** Each printer has its own line: one that does not answer holds up no other. */
  const filas = new Map<string, Promise<unknown>>()
  let turno: Promise<unknown> = Promise.resolve()

  /**
   * Keeps the last tickets, all of the last minutes, which another tab would print again and a guest may take back, and what
   * did not come out: the tickets of a printer that is off must not fall off the list.
   */
  function recortar(todas: readonly ComandaReciente[]): readonly ComandaReciente[] {
    return todas.filter(
      ({ ok, en }, lugar) =>
        lugar < RECIENTES || (ok ? instante(en) > ahora() - REPASO_MS : !yaNoSeEspera(en)),
    )
  }

  function yaNoSeEspera(desdeCuando: string): boolean {
    return instante(desdeCuando) < ahora() - VIDA_DE_PEDIDO_MS
  }

  function marcar(hecha: string): void {
    hechas.add(hecha)
    interrumpidas.delete(hecha)
    esperas.delete(hecha)
    if (hechas.size > HECHAS * 1.5) hechas = new Set([...hechas].slice(-HECHAS))
  }

  /** Other tabs of this till print too: their tickets are on the same list, and not to be printed again here. */
  function juntarRecientes(): void {
    const porClave = new Map(recientes.map((propia) => [propia.clave, propia]))
    for (const otra of leerEstado(almacen?.get(clave))?.recientes ?? []) {
      const propia = porClave.get(otra.clave)
      if (!hechas.has(otra.clave)) marcar(otra.clave)
      if (!propia || otra.en > propia.en || (otra.en === propia.en && otra.ok)) porClave.set(otra.clave, otra)
    }
    recientes = recortar([...porClave.values()].sort((a, b) => instante(b.en) - instante(a.en)))
  }

  function guardar(): void {
    juntarRecientes()
    const estado: EstadoEstacionComandas = {
      desde: new Date(desde).toISOString(),
      apagadaHasta,
      visto: ahora(),
      hechas: [...hechas].slice(-HECHAS),
      recientes,
      empezadas: [...new Set([...interrumpidas, ...empezadas])],
      esperas: [...esperas].filter(([, vista]) => vista > ahora() - VIDA_DE_PEDIDO_MS),
    }
    almacen?.set(clave, JSON.stringify(estado))
  }

  /** Looks through the rounds and puts what is new in line; it does not wait for the printers. */
  async function buscar(sinNoticia: boolean): Promise<void> {
    // A till that was opened without network began by its own clock; if that is fast, nothing would be new for hours.
    desde = Math.min(desde, ahora())
    apagadaHasta = Math.min(apagadaHasta, ahora())
    const renglones = await opciones.cargar(new Date(desde - REPASO_MS).toISOString())
    const rondas = agruparRondas(renglones)
    // An old round may arrive late, from a phone that was taken home before it had network again: it is not printed.
    for (const { clave, creadoEn } of rondas) if (yaNoSeEspera(creadoEn)) marcar(clave)
    juntarRecientes()
    avisarCanceladas(renglones)
    const nuevas = rondas.filter((ronda) => !hechas.has(ronda.clave))
    // Where the change feed is dead, nobody has told of areas that were switched off either: another till would print
    // their dishes elsewhere.
    if (sinNoticia && nuevas.length > 0 && opciones.ponerAlDia) await siLlega(opciones.ponerAlDia())
    const config = opciones.config()
    const meseros = await nombresDeMeseros(nuevas)
    for (const ronda of nuevas) {
      // Of an area that is switched off, what still waits would fall to the general printer's part, which may be done.
      const general = `${ronda.clave}:${AREA_GENERAL}`
      const generalSalio = hechas.has(general) || enFila.has(general)
      const sigueAparte = (area: string) => generalSalio && esperas.has(`${ronda.clave}:${area}`)
      const partes = repartirPorArea(ronda, config, sigueAparte)
      const claves = new Set(partes.map(({ clave }) => clave))
      for (const espera of esperas.keys()) {
        if (espera.startsWith(ronda.clave) && !claves.has(espera)) esperas.delete(espera)
      }
      for (const parte of partes) {
        if (!hechas.has(parte.clave) && !enFila.has(parte.clave)) formar(parte, config, meseros)
      }
      if (partes.every((parte) => hechas.has(parte.clave))) marcar(ronda.clave)
    }
    // `desde` never passes a round that still waits: that round would not be loaded again.
    const pendiente = rondas.findIndex((ronda) => !hechas.has(ronda.clave))
    const ultima = pendiente < 0 ? rondas.at(-1) : rondas[pendiente - 1]
    if (ultima) desde = Math.max(desde, ultima.llegoEn)
    guardar()
  }

  /**
   * A guest may take back his order when it is on paper already, and nobody is there to tell the cooks. Staff who cancel one have
   * read it in the dialog.
   */
  function avisarCanceladas(renglones: readonly RenglonDePedido[]): void {
    const canceladas = new Set(
      renglones.flatMap(({ orders, batch_id, order_id }) =>
        orders?.status === 'cancelado' && !orders.cancelled_by ? (batch_id ?? order_id ?? []) : [],
      ),
    )
    for (const { clave, ok, comanda } of recientes) {
      const dicha = `${clave}:cancelada`
      if (!ok || !canceladas.has(clave.split(':')[0] ?? '') || hechas.has(dicha)) continue
      marcar(dicha)
      opciones.alCancelar?.(comanda)
    }
  }

  async function nombresDeMeseros(rondas: readonly RondaCocina[]): Promise<ReadonlyMap<string, string>> {
    const ids = new Set(rondas.flatMap((ronda) => ronda.renglones[0]?.orders?.waiter_id || []))
    // A ticket without its waiter is better than none.
    return ids.size > 0 ? opciones.meseros([...ids]).catch(() => new Map()) : new Map()
  }

  function formar(parte: ParteComanda, config: ConfigEstacion, meseros: ReadonlyMap<string, string>): void {
    let { impresora } = parte
    let relevo: string | null = null
    const vista = esperas.get(parte.clave) ?? ahora()
    esperas.set(parte.clave, vista)
    if (parte.deOtraPc) {
      if (ahora() - vista < ESPERA_A_OTRA_PC_MS) return
      const otra = impresoraDeRelevo(config)
      // Left unmarked: the next look finds a printer, here or on another computer.
      if (!otra) return
      impresora = otra.impresora
      relevo = otra.cual
    }
    const destino = destinoDeImpresora(impresora)
    if (!destino) return

    const comanda = comandaDeRonda(parte.ronda, meseros, {
      renglones: parte.renglones,
      area: parte.areaNombre,
      nota: [notaDeSalida(parte, relevo), parte.nota].filter(Boolean).join('. ') || null,
    })
    enFila.add(parte.clave)
    const formada = ahora()
    // Rounds that came while the station was off are only noted: they have a line of their own and hold up no printer.
    const cual = llegoApagada(parte.ronda) ? LLEGO_APAGADA : destino
    const fila = (filas.get(cual) ?? Promise.resolve())
      .then(async () => {
        const vigente = ahora() - formada > VIGENCIA_MS ? await alDia(parte.clave, comanda) : comanda
        if (vigente) return atender(parte, vigente, destino, anchoLineaDe(impresora))
        marcar(parte.clave)
      })
      .catch((causa) => console.error('[comandera]', causa))
      .finally(() => enFila.delete(parte.clave))
      .then(
        (ocupoLaImpresora) =>
          ocupoLaImpresora &&
          enFila.size > MUCHAS &&
          new Promise((seguir) => setTimeout(seguir, ENTRE_MUCHAS_MS)),
      )
    filas.set(cual, fila)
  }

  /** The ticket as it would be by now; null when it was cancelled. Without network the copy has to do. */
  async function alDia(parte: string, comanda: Comanda): Promise<Comanda | null> {
    const [ronda = ''] = parte.split(':')
    const renglones = await opciones.releer(ronda).catch(() => null)
    return renglones ? comandaAlDia(comanda, renglones) : comanda
  }

  function llegoApagada({ llegoEn }: RondaCocina): boolean {
    return llegoEn <= apagadaHasta
  }

  /**
   * Claims the part only when its printer is free, so that until then another station may have it. Gives whether the printer was
   * asked.
   */
  async function atender(
    parte: ParteComanda,
    comanda: Comanda,
    destino: string,
    anchoLinea: number,
  ): Promise<boolean> {
    if (!activa) return false
    const { ronda, areaId } = parte
    const cedida = await opciones.reclamar(
      ronda.clave,
      areaId,
      interrumpidas.has(parte.clave),
      parte.renglones.map(({ id }) => id),
    )
    if (cedida === 'ocupada') interrumpidas.add(parte.clave)
    // The part stays unmarked, so the next look asks for it again.
    if (cedida === 'ocupada' || cedida === 'error') return false
    const apagada = llegoApagada(ronda)
    if (cedida !== 'no') {
      empezadas.add(parte.clave)
      guardar()
      const impresa = interrumpidas.has(parte.clave)
        ? { ...comanda, reimpresion: true, nota: comanda.nota ?? QUIZA_REPETIDA }
        : comanda
      const resultado = apagada
        ? { ok: false as const, error: LLEGO_APAGADA }
        : await opciones.imprimir(impresa, destino, anchoLinea)
      empezadas.delete(parte.clave)
      if (cedida === 'si') opciones.confirmar(ronda.clave, areaId, resultado).catch(() => undefined)
      anotar({
        clave: parte.clave,
        comanda: impresa,
        destino,
        anchoLinea,
        ...resultado,
        en: new Date(apagada ? ronda.llegoEn : ahora()).toISOString(),
      })
    }
    marcar(parte.clave)
    guardar()
    return cedida !== 'no' && !apagada
  }

  function anotar(reciente: ComandaReciente): void {
    recientes = recortar([reciente, ...recientes.filter((otra) => otra.clave !== reciente.clave)])
    opciones.alTerminar?.(reciente)
  }

  return {
    /**
     * Looks for new rounds. One look at a time: whoever asks during one gets another after it. `sinNoticia`: the change feed
     * has told of none.
     */
    revisar(sinNoticia = false): Promise<void> {
      const revision = turno.then(() => (activa ? buscar(sinNoticia) : undefined))
      turno = revision.catch(() => undefined)
      return revision
    },
    /** Resolves when no part is in line any more. */
    async terminar(): Promise<void> {
      while (enFila.size > 0) await Promise.all(filas.values())
    },
    recientes(): readonly ComandaReciente[] {
      juntarRecientes()
      return recientes.filter(({ ok }, lugar) => lugar < RECIENTES || !ok)
    },
    /** Prints a recent ticket again, the newest without a key. */
    async reimprimir(cual?: string): Promise<ResultadoImpresion> {
      juntarRecientes()
      const reciente = cual ? recientes.find((una) => una.clave === cual) : recientes[0]
      if (!reciente) return { ok: false, error: 'No hay comandas recientes para reimprimir.' }
      const { destino, anchoLinea } = reciente
      if (!destino) return { ok: false, error: 'Esa comanda no tiene impresora.' }
      const comanda = await alDia(reciente.clave, reciente.comanda)
      if (!comanda) return { ok: false, error: SE_CANCELO }
      // A cook puts a repetition aside, so the first paper of a round must not pass for one.
      const reimpresion = reciente.ok || comanda.reimpresion === true
      const resultado = await opciones.imprimir({ ...comanda, reimpresion }, destino, anchoLinea)
      if (resultado.ok && !reciente.ok) {
        const { error: _, ...impresa } = { ...reciente, ok: true }
        recientes = recientes.map((una) => (una.clave === reciente.clave ? impresa : una))
        guardar()
      }
      return resultado
    },
    /** Stops the station. A ticket that a printer has begun still comes out. */
    detener(): void {
      activa = false
    },
  }
}

/** Why a ticket did not come out of its own printer, but out of the general one or that named by `relevo`. */
function notaDeSalida(
  { areaNombre, sinImpresora, impresora }: ParteComanda,
  relevo: string | null,
): string | null {
  if (sinImpresora) return `${areaNombre} sin impresora: salió en ${relevo ?? 'la general'}`
  if (!relevo) return null
  if (!impresora) return `Sin impresora general: salió en ${relevo}`
  return `La impresora ${areaNombre ? `de ${areaNombre}` : 'general'} no contestó: salió en ${relevo}`
}

function leerEstado(texto: string | null | undefined): EstadoEstacionComandas | null {
  try {
    const estado: Partial<EstadoEstacionComandas> | null = JSON.parse(texto ?? 'null')
    if (typeof estado?.desde !== 'string' || !Array.isArray(estado.hechas)) return null
    const { desde, hechas, apagadaHasta = 0, visto = 0, recientes, empezadas, esperas } = estado
    return {
      desde,
      hechas,
      apagadaHasta,
      visto,
      recientes: lista(recientes),
      empezadas: lista(empezadas),
      esperas: lista(esperas),
    }
  } catch {
    return null
  }
}

function lista<Elemento>(guardada: readonly Elemento[] | undefined): readonly Elemento[] {
  return Array.isArray(guardada) ? guardada : []
}
