import { textoCostoEnvio } from '@/admin/canales/textoCostoEnvio.ts'
import type { AjustesPedidos } from '@/admin/configuracion/AjustesPedidos.ts'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import type { ContactoEmpresa } from '@/core/empresa/Empresa.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { SEMANA } from '@/core/fechas/semana.ts'
import { circulo, KM_MAXIMOS, kmDeCirculo } from '@/core/mapa/circulo.ts'
import { poligonoZona } from '@/ordering/entrega/zonaDeReparto.ts'
import { escribirImporte, esImporte } from '@/ui/importe.ts'
import { escribirNumero, leerNumero } from '@/ui/leerNumero.ts'

/** The restaurant's first branch as it is stored, with the settings by which it sells. */
export interface SucursalPorAbrir {
  readonly sucursal: Pick<
    SucursalGuardada,
    'id' | 'name' | 'address' | 'phone' | 'whatsapp' | 'lat' | 'lng' | 'delivery_zone'
  >
  readonly ajustes: AjustesPedidos | null
}

/** The branch as it is typed. */
export interface FormaSucursal {
  readonly f: {
    readonly name: string
    readonly address: string
    readonly phone: string
    readonly whatsapp: string
    readonly lat: string
    readonly lng: string
  }
  /** When it takes orders from outside, and which. */
  readonly h: {
    readonly abre: string
    readonly cierra: string
    readonly dias: readonly string[]
    readonly domicilio: boolean
    readonly recoger: boolean
    readonly envio: string
    readonly minimo: string
    /** How far it delivers, in kilometres around it; empty for a zone that was drawn, or none. */
    readonly km: string
  }
}

export function llenarSucursal(
  { sucursal, ajustes }: SucursalPorAbrir,
  contacto: ContactoEmpresa,
): FormaSucursal {
  const km = kmDeCirculo(poligonoZona(sucursal.delivery_zone), lugarDe(sucursal))
  return {
    f: completarContactoSucursal(
      {
        name: sucursal.name,
        address: sucursal.address ?? '',
        phone: sucursal.phone ?? '',
        whatsapp: sucursal.whatsapp ?? '',
        lat: String(sucursal.lat ?? ''),
        lng: String(sucursal.lng ?? ''),
      },
      contacto,
    ),
    h: {
      abre: ajustes?.web_open_time ?? '10:00',
      cierra: ajustes?.web_close_time ?? '22:00',
      dias: ajustes?.web_schedule_days ?? SEMANA.map(({ clave }) => clave),
      domicilio: ajustes?.delivery_enabled ?? true,
      recoger: ajustes?.pickup_enabled ?? true,
      envio: ajustes ? textoCostoEnvio(ajustes.delivery_fee, ajustes.envio_gratis) : '',
      minimo: escribirImporte(ajustes?.delivery_min_order ?? 0),
      km: km === null ? '' : escribirNumero(km),
    },
  }
}

const lugarDe = ({ lat, lng }: SucursalPorAbrir['sucursal']): Punto | null =>
  lat === null || lng === null ? null : { lat, lng }

/** The zone that was asked for; null while it cannot be told. */
export function zonaPorDistancia(km: string, lat: number | null, lng: number | null) {
  const hasta = leerNumero(km)
  return lat !== null && lng !== null && hasta > 0 && hasta <= KM_MAXIMOS
    ? circulo({ lat, lng }, hasta)
    : null
}

/** A branch without address or numbers of its own begins with the restaurant's. */
function completarContactoSucursal(f: FormaSucursal['f'], contacto: ContactoEmpresa): FormaSucursal['f'] {
  const propio = (clave: 'address' | 'phone' | 'whatsapp') =>
    f[clave].trim() ? f[clave] : (contacto[clave]?.trim() ?? '')
  return { ...f, address: propio('address'), phone: propio('phone'), whatsapp: propio('whatsapp') }
}

/** What the branch still needs before it can deliver; nothing where it does not want to. */
export function faltantesDomicilio(domicilio: boolean, envio: string, conUbicacion: boolean): string[] {
  if (!domicilio) return []
  return [
    ...(conUbicacion ? [] : ['la ubicación de la sucursal en el mapa']),
    ...(esImporte(envio) ? [] : ['el costo de envío (escribe 0 si es gratis)']),
  ]
}
