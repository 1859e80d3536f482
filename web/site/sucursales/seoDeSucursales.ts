import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import type { OpcionesSeo } from '@/site/seo/metadatos.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

/** What the list of branches says of itself: where they are. */
export function seoDeSucursales(sucursales: readonly Pick<SucursalPublica, 'zona'>[]): OpcionesSeo {
  const donde = unirConY(sucursales.map(({ zona }) => zona)) || 'nuestras sucursales'
  return {
    title: 'Sucursales | Ubicación y horarios',
    description: `Encuéntranos en ${donde}: ubicación, horarios y pedidos ${seOfrece('domicilio') ? 'a domicilio o ' : ''}para recoger.`,
    path: '/sucursales',
  }
}
