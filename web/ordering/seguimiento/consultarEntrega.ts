import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { parametrosEmpresa } from '@/core/empresa/parametrosEmpresa.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'

/** A delivery as its link shows it. */
export interface EntregaEnVivo {
  readonly status: string
  /** Where the driver was last; told only while he is on his way. */
  readonly driver?: { readonly lat: number; readonly lng: number; readonly updated_at: string } | null
  readonly address?: string | null
  /** Where that is, if the order says so. */
  readonly destino?: Punto | null
}

/** Null where the link belongs to no delivery. */
export async function consultarEntrega(token: string): Promise<EntregaEnVivo | null> {
  const { datos, fallo } = await invocarFuncion<EntregaEnVivo>('track-delivery', {
    ...parametrosEmpresa(),
    token,
  })
  if (fallo?.codigo === 'sin_entrega') return null
  if (fallo) throw new Error(fallo.mensaje ?? 'track-delivery')
  return datos
}
