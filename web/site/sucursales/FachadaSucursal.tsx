/*
 * Hands the branch's picture to Foto together with a map as its substitute, both placed
 * absolutely, so the parent must be positioned.
 */
import { Foto } from '@/core/imagenes/Foto.tsx'
import { MapaSucursal } from '@/site/sucursales/MapaSucursal.tsx'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

interface FachadaSucursalProps {
  readonly sucursal: SucursalPublica
  readonly textoFoto: string
  readonly tituloMapa: string
  readonly urgente?: boolean
}

/** Fills its frame with the branch's picture, or with where it lies. */
export function FachadaSucursal({ sucursal, textoFoto, tituloMapa, urgente = false }: FachadaSucursalProps) {
  // Creating the element loads nothing; the map's frame is requested only if Foto renders it.
  const mapa = <MapaSucursal sucursal={sucursal} titulo={tituloMapa} />
  return (
    <Foto
      url={sucursal.imagen ?? null}
      medida={1024}
      alt={textoFoto}
      urgente={urgente}
      repuesto={mapa}
      className="absolute inset-0 size-full object-cover"
    />
  )
}
