import type { Equipo } from '../sistema/Equipo.ts'
import { leerArp } from './arp.ts'
import type { BuscarEnRed } from './crearBusquedaEnRed.ts'
import { type DestinoRed, ipPrivada } from './DestinoRed.ts'
import { imprimirRed } from './imprimirRed.ts'
import { claveRed, type MemoriaRed } from './MemoriaRed.ts'

/** Where a job came out. */
export interface LugarImpreso extends DestinoRed {
  /** Whether that was not the configured address, because the router has given the printer another one. */
  readonly movida: boolean
}

export interface Reencuentro {
  readonly equipo: Equipo
  readonly memoria: MemoriaRed
  readonly buscarEnRed: BuscarEnRed
}

/** Prints, and when nobody answers looks for the same printer at another address of the network. */
export async function imprimirRedConReencuentro(
  configurada: DestinoRed,
  datos: Uint8Array,
  { equipo, memoria, buscarEnRed }: Reencuentro,
): Promise<LugarImpreso> {
  const en = (host: string): LugarImpreso => ({
    host,
    port: configurada.port,
    movida: host !== configurada.host,
  })
  const movidaA = memoria.movidaA(configurada)
  const primera = en(movidaA && ipPrivada(movidaA) ? movidaA : configurada.host)
  try {
    await imprimirRed(primera, datos, equipo)
  } catch (causa) {
    const mac = memoria.macDe(configurada)
    const hallada =
      mac && (await buscarEnRed({ port: configurada.port })).find((impresora) => impresora.mac === mac)
    if (!hallada || hallada.host === primera.host || !ipPrivada(hallada.host)) throw causa

    const nueva = en(hallada.host)
    await imprimirRed(nueva, datos, equipo)
    memoria.recordarLugar(configurada, nueva.host)
    console.info(
      `[caja] La comandera ${claveRed(configurada)} cambió de IP: ahora ${nueva.host} (MAC ${mac}).`,
    )
    return nueva
  }
  // The ticket is out, so nobody waits for this; if it fails, the next ticket teaches the MAC address.
  aprenderMac(configurada, primera, memoria, equipo).catch(() => {})
  return primera
}

/** Remembers the MAC address, by which the printer is found again when the router gives it another address. */
async function aprenderMac(
  configurada: DestinoRed,
  impresa: DestinoRed,
  memoria: MemoriaRed,
  equipo: Equipo,
): Promise<void> {
  const mac = (await leerArp(equipo)).get(impresa.host)
  if (mac) memoria.recordarMac(configurada, mac)
}
