import type { Pedir } from '../cascaron/Cascaron.ts'
import { esDominioTavrix } from '../seguridad/dominioTavrix.ts'
import { pedirHastaElFinal } from './pedirHastaElFinal.ts'

const SONDEO = { method: 'HEAD', limiteMs: 15_000 } as const

/**
 * Many own domains only live under `www.` and lead there. The register would then show another origin than the one it
 * knows, without printers or a local copy.
 */
export async function origenFinal(origen: string, dominio: string, pedir: Pedir): Promise<string> {
  const { hostname } = new URL(origen)
  if (esDominioTavrix(hostname, dominio) || hostname === 'localhost' || hostname.startsWith('www.')) {
    return origen
  }
  try {
    const final = new URL((await pedirHastaElFinal(pedir, `${origen}/pos`, SONDEO)).url)
    return final.protocol === 'https:' && final.hostname === `www.${hostname}` ? final.origin : origen
  } catch {
    return origen
  }
}
