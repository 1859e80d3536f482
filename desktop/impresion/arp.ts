import type { Equipo } from '../sistema/Equipo.ts'

const TIEMPO_ARP_MS = 5_000

/** The MAC address behind each address with which this computer has spoken lately; empty when it cannot be had. */
export async function leerArp({ ejecutar, plataforma }: Equipo): Promise<ReadonlyMap<string, string>> {
  const argumento = plataforma === 'win32' ? '-a' : '-an'
  const salida = await ejecutar('arp', [argumento], { limiteMs: TIEMPO_ARP_MS })
  return parsearArp(salida.bien ? salida.texto : '')
}

const IP = /\d{1,3}(?:\.\d{1,3}){3}/
const MAC = /[\da-f]{1,2}(?:[-:][\da-f]{1,2}){5}/i

/** Reads what the command prints on Windows, macOS and Linux. */
export function parsearArp(texto: string): Map<string, string> {
  const tabla = new Map<string, string>()
  for (const renglon of texto.split('\n')) {
    const ip = IP.exec(renglon)?.[0]
    const grupos = MAC.exec(renglon)?.[0].split(/[-:]/)
    const mac = grupos && normalizaMac(grupos.map((grupo) => grupo.padStart(2, '0')).join(''))
    if (ip && mac) tabla.set(ip, mac)
  }
  return tabla
}

/** "aa:bb:cc:dd:ee:ff", or null for what names no device. */
export function normalizaMac(texto: string): string | null {
  const digitos = texto.toLowerCase().replace(/[^\da-f]/g, '')
  if (digitos.length !== 12 || /^(0+|f+)$/.test(digitos)) return null
  return digitos.match(/../g)?.join(':') ?? null
}
