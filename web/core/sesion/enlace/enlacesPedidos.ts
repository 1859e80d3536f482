import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

const CLAVE = 'tavrix-enlaces-pedidos'
/** As long as a link in a mail is good for. */
const VIGENCIA_MS = 3_600_000

/** Notes that somebody here has asked for a link to the account with this address. */
export function esperarEnlace(correo: string): void {
  recordar(CLAVE, JSON.stringify({ ...leer(), [normalizar(correo)]: Date.now() + VIGENCIA_MS }))
}

export function seEsperaEnlace(correo: string): boolean {
  return Object.hasOwn(leer(), normalizar(correo))
}

function leer(): Record<string, number> {
  const pedidos = Object(recordadoJson(CLAVE)) as Record<string, number>
  return Object.fromEntries(Object.entries(pedidos).filter(([, hasta]) => hasta > Date.now()))
}

function normalizar(correo: string): string {
  return correo.trim().toLowerCase()
}
