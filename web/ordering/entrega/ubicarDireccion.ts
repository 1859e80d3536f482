import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

/** Where an address lies; null when the map does not know it. Throws when the map could not be asked. */
export async function ubicarDireccion(address: string): Promise<Punto | null> {
  const { encontrada, lat, lng } = await llamarApiPublica<Punto & { encontrada: boolean }>('ubicar', {
    method: 'POST',
    body: { address },
  })
  const hallada = encontrada === true && Number.isFinite(lat) && Number.isFinite(lng)
  return hallada ? { lat: Number(lat), lng: Number(lng) } : null
}
