/*
 * Builds the metadata of the branch list from the branches' zones, mentioning orders only where
 * some way to order is offered.
 */
import { unirConY } from '@/core/texto/unirConY.ts'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import type { OpcionesSeo } from '@/site/seo/metadatos.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

/** What the list of branches says of itself: where they are. */
export function seoDeSucursales(sucursales: readonly Pick<SucursalPublica, 'zona'>[]): OpcionesSeo {
  // With no zones to join, a general phrase keeps the sentence whole.
  const donde = unirConY(sucursales.map(({ zona }) => zona)) || 'nuestras sucursales'
  const modos = modosDePedir()
  return {
    title: 'Sucursales | Ubicación y horarios',
    description: `Encuéntranos en ${donde}: ubicación${modos ? `, horarios y pedidos ${modos}` : ' y horarios'}.`,
    path: '/sucursales',
  }
}
