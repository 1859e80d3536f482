import { createHash } from 'node:crypto'
import type { Claves } from '../claves.ts'

/** Where the server itself stands in for the card service. */
export const CAMINO_DE_TARJETAS = '/dobles/tarjetas'
/** Where it stands in for the service of the card terminals. */
export const CAMINO_DE_COBROS = '/dobles/cobros'

export interface LlavesDePrueba {
  /** The platform's key at the double. */
  readonly llave: string
  /** Signs the double's notices. */
  readonly firma: string
}

/** Keys that only this installation knows: nobody else orders meals with pretended money. */
export function llavesDePrueba({ firma }: Pick<Claves, 'firma'>): LlavesDePrueba {
  const derivar = (uso: string) => createHash('sha256').update(`tarjetas ${uso} ${firma}`).digest('base64url')
  return { llave: `sk_prueba_${derivar('llave')}`, firma: `whsec_${derivar('firma')}` }
}
