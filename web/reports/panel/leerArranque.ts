import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { poligonoZona } from '@/ordering/entrega/zonaDeReparto.ts'
import { contar, SIN_FILAS } from '@/reports/panel/contar.ts'
import type { Arranque } from '@/reports/panel/pasosArranque.ts'

/** What cannot be read counts as done: nobody is told to do again what stands already. */
export async function leerArranque(sucursal: string): Promise<Arranque> {
  const empresa = idEmpresaActual() ?? ''
  const platillos = () =>
    clienteBackend.from('products').select('id', SIN_FILAS).eq('company_id', empresa).eq('available', true)
  // Whether there is one: nobody waits for years of them to be counted.
  const deSucursal = async (tabla: 'cash_register_sessions' | 'orders') => {
    const { data } = await clienteBackend.from(tabla).select('id').eq('branch_id', sucursal).limit(1)
    return data?.length ?? 1
  }
  const [cajas, pedidos, lugar, ajustes, cuantosPlatillos, sinFoto, pagos] = await Promise.all([
    deSucursal('cash_register_sessions'),
    deSucursal('orders'),
    clienteBackend.from('branches').select('lat, lng, delivery_zone').eq('id', sucursal).maybeSingle(),
    clienteBackend
      .from('business_settings')
      .select('delivery_enabled')
      .eq('branch_id', sucursal)
      .maybeSingle(),
    contar(platillos()).catch(() => 1),
    contar(platillos().or('image_url.is.null,image_url.eq.')).catch(() => 0),
    clienteBackend
      .from('company_integrations')
      .select('provider')
      .eq('company_id', empresa)
      .eq('enabled', true)
      .in('provider', ['stripe', 'mercadopago']),
  ])
  return {
    cajas,
    pedidos,
    ubicada: !lugar.data || (lugar.data.lat !== null && lugar.data.lng !== null),
    conZona: !lugar.data || poligonoZona(lugar.data.delivery_zone) !== null,
    conEnvios: ajustes.data?.delivery_enabled !== false,
    platillos: cuantosPlatillos,
    sinFoto,
    conPagos: pagos.data === null || pagos.data.length > 0,
  }
}
