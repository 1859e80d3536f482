/*
 * Asks the backend three things at once about the given dish ids: the products themselves, their
 * active proteins, and which of them are put together by the buyer. The answers become two maps
 * and a set keyed by product id, the form in which volverAPedir looks things up. Prices pass
 * through Number on the way, so that the cart gets numbers.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { agrupar } from '@/core/colecciones/agrupar.ts'
import { PACIENCIA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { PlatillosDeHoy } from '@/ordering/historial/volverAPedir.ts'

/**
 * Fails when one of the readings does: a dish of which nobody knows whether there is something to choose would be ordered
 * without it.
 */
export async function leerPlatillosDeHoy(ids: readonly string[]): Promise<PlatillosDeHoy> {
  // One signal serves all three requests, so they share a single time limit.
  const limite = AbortSignal.timeout(PACIENCIA_MS)
  const [platillos, proteinas, armados] = await Promise.all([
    clienteBackend
      .from('products')
      .select('id, name, image_url, price')
      .eq('company_id', idEmpresaActual() ?? '')
      .in('id', ids)
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('product_proteins')
      .select('id, name, price, product_id')
      .in('product_id', ids)
      .eq('is_active', true)
      .order('sort_order')
      .order('id')
      .abortSignal(limite)
      .throwOnError(),
    clienteBackend
      .from('product_armado')
      .select('product_id')
      .in('product_id', ids)
      .abortSignal(limite)
      .throwOnError(),
  ])
  // An id without a product row gets no entry here, and volverAPedir then falls back on the old
  // order's own name and price.
  return {
    platillos: new Map(
      platillos.data.map(({ id, price, ...platillo }) => [id, { ...platillo, price: Number(price) }]),
    ),
    proteinas: agrupar(
      proteinas.data.map((proteina) => ({ ...proteina, price: Number(proteina.price) })),
      ({ product_id }) => product_id,
    ),
    armados: new Set(armados.data.map(({ product_id }) => product_id)),
  }
}
