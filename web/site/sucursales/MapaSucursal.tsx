import { urlMapaIncrustado } from '@/site/mapas.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

interface MapaSucursalProps {
  readonly sucursal: Pick<SucursalPublica, 'mapsQuery'>
  readonly titulo: string
}

/** Fills its frame, which is plain ground until the map has come. */
export function MapaSucursal({ sucursal, titulo }: MapaSucursalProps) {
  return (
    <iframe
      title={titulo}
      src={urlMapaIncrustado(sucursal.mapsQuery)}
      loading="lazy"
      referrerPolicy="no-referrer-when-downgrade"
      className="absolute inset-0 size-full border-0"
    />
  )
}
