import { cambiarFila, fijarEnFila } from '@/core/backend/filas.ts'
import { leerCoordenadas } from '@/core/mapa/coordenadas.ts'
import {
  type FormaSucursal,
  faltantesDomicilio,
  type SucursalPorAbrir,
  zonaPorDistancia,
} from '@/platform/onboarding/sucursal/SucursalPorAbrir.ts'
import { esImporte, leerImporte } from '@/ui/importe.ts'

/**
 * Stores the branch and then its settings, and gives the first error. Only what differs from the rows as they were read is
 * written; with `todo` all of it, since an earlier try may have changed them.
 */
export async function guardarSucursal(
  { sucursal, ajustes }: SucursalPorAbrir,
  { f, h }: FormaSucursal,
  todo: boolean,
) {
  const { lat, lng } = leerCoordenadas(f.lat, f.lng)
  const zona = h.domicilio && zonaPorDistancia(h.km, lat, lng)
  const deSucursal = {
    name: f.name.trim() || 'Sucursal principal',
    address: f.address.trim() || null,
    phone: f.phone.trim() || null,
    whatsapp: f.whatsapp.trim() || null,
    lat,
    lng,
    ...(zona && { delivery_zone: zona.map(({ lat, lng }) => ({ lat, lng })) }),
  }
  const error = await (todo
    ? fijarEnFila('branches', sucursal.id, deSucursal)
    : cambiarFila('branches', sucursal, deSucursal))
  if (error || !ajustes) return error
  const delivery_fee = leerImporte(h.envio)
  const deAjustes = {
    web_open_time: h.abre,
    web_close_time: h.cierra,
    web_schedule_days: [...h.dias],
    delivery_enabled: h.domicilio && faltantesDomicilio(true, h.envio, lat !== null).length === 0,
    pickup_enabled: h.recoger,
    delivery_min_order: leerImporte(h.minimo),
    // Left alone while nobody has said what it costs: the site would announce that it is free.
    ...(esImporte(h.envio) && { delivery_fee, envio_gratis: delivery_fee === 0 }),
  }
  return todo
    ? fijarEnFila('business_settings', ajustes.id, deAjustes)
    : cambiarFila('business_settings', ajustes, deAjustes)
}
