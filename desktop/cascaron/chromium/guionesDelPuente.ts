import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { enUnGuion } from '../../empaquetar/enUnGuion.ts'

const PUENTE = join(import.meta.dirname, '..', '..', 'puente')

export interface GuionesDelPuente {
  /** The secret by which the two scripts know each other, and the main process knows them. Pages never see it. */
  readonly clave: string
  readonly enSuMundo: string
  readonly enLaPagina: string
}

/** The two halves of the bridge. */
export async function guionesDelPuente(): Promise<GuionesDelPuente> {
  const clave = randomUUID()
  const conClave = async (archivo: string) => {
    const guion = await enUnGuion(join(PUENTE, archivo), { formato: 'iife' })
    return `{ const CLAVE = ${JSON.stringify(clave)}; ${guion} }`
  }
  const [enSuMundo, enLaPagina] = await Promise.all([
    conClave('precargaChromium.ts'),
    conClave('exponerEnPagina.ts'),
  ])
  return { clave, enSuMundo, enLaPagina }
}
