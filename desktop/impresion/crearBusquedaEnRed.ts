import type { Equipo } from '../sistema/Equipo.ts'
import { leerArp } from './arp.ts'
import { ipPrivada, PUERTO_RAW, puertoPermitido } from './DestinoRed.ts'

export interface ImpresoraHallada {
  readonly host: string
  readonly port: number
  readonly mac: string | null
  /** The network where it was found: the first three groups of its address. */
  readonly red: string
}

export type BuscarEnRed = (opciones?: { readonly port?: number }) => Promise<readonly ImpresoraHallada[]>

const TIEMPO_SONDEO_MS = 450
const EN_PARALELO = 64
const PAUSA_BUSQUEDA_MS = 10_000

interface Busqueda {
  readonly halladas: Promise<readonly ImpresoraHallada[]>
  /** When the search ended, by `performance.now()`; null while it runs. */
  fin: number | null
}

/**
 * Lists what answers like a printer in this computer's networks. Whoever asks while a search runs, or shortly after,
 * gets its result: the page must not be able to sweep the network without pause.
 */
export function crearBusquedaEnRed(equipo: Equipo): BuscarEnRed {
  const busquedas = new Map<number, Busqueda>()
  return ({ port = PUERTO_RAW } = {}) => {
    const anterior = busquedas.get(port)
    if (anterior && (anterior.fin === null || performance.now() - anterior.fin < PAUSA_BUSQUEDA_MS)) {
      return anterior.halladas
    }
    const busqueda: Busqueda = { halladas: buscarEnRedSinLimite(port, equipo), fin: null }
    const terminar = () => {
      busqueda.fin = performance.now()
    }
    busqueda.halladas.then(terminar, terminar)
    busquedas.set(port, busqueda)
    return busqueda.halladas
  }
}

async function buscarEnRedSinLimite(port: number, equipo: Equipo): Promise<readonly ImpresoraHallada[]> {
  if (!puertoPermitido(port)) return []
  const candidatos = redesLocales(equipo).flatMap(({ propia, base }) =>
    Array.from({ length: 254 }, (_, i) => ({ host: `${base}.${i + 1}`, red: base })).filter(
      ({ host }) => host !== propia,
    ),
  )
  const contestan: typeof candidatos = []
  await enLotes(candidatos, async (candidato) => {
    if (await contesta(candidato.host, port, equipo)) contestan.push(candidato)
  })
  if (contestan.length === 0) return []
  // Read only now: the ARP table holds the printers that have just answered.
  const macs = await leerArp(equipo)
  return contestan
    .map(({ host, red }) => ({ host, port, mac: macs.get(host) ?? null, red }))
    .sort((una, otra) => valorDe(una.host) - valorDe(otra.host))
}

interface RedLocal {
  readonly propia: string
  readonly base: string
}

function redesLocales(equipo: Equipo): RedLocal[] {
  const redes = new Map<string, RedLocal>()
  for (const { address: propia, internal } of equipo.interfaces()) {
    const base = propia.slice(0, propia.lastIndexOf('.'))
    if (!internal && ipPrivada(propia) && !redes.has(base)) redes.set(base, { propia, base })
  }
  return [...redes.values()]
}

async function enLotes<T>(pendientes: readonly T[], trabajo: (uno: T) => Promise<void>): Promise<void> {
  const siguientes = pendientes.values()
  const obrero = async () => {
    for (const uno of siguientes) await trabajo(uno)
  }
  await Promise.all(Array.from({ length: EN_PARALELO }, obrero))
}

function contesta(host: string, port: number, equipo: Equipo): Promise<boolean> {
  const conexion = equipo.conectar(host, port)
  return new Promise<boolean>((resolver) => {
    conexion.once('connect', () => resolver(true))
    conexion.on('error', () => resolver(false))
    conexion.setTimeout(TIEMPO_SONDEO_MS, () => resolver(false))
  }).finally(() => conexion.destroy())
}

const valorDe = (ip: string): number => ip.split('.').reduce((suma, grupo) => suma * 256 + Number(grupo), 0)
