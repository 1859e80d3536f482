import { cuantos } from '@/core/texto/cuantos.ts'
import type { Pendiente } from '@/reports/panel/Pendiente.ts'

export interface Arranque {
  readonly cajas: number
  readonly pedidos: number
  readonly ubicada: boolean
  readonly conZona: boolean
  readonly conEnvios: boolean
  readonly platillos: number
  readonly sinFoto: number
  readonly conPagos: boolean
}

/** What a new restaurant has yet to do, in the order in which it helps most. */
export function pasosArranque(hay: Arranque): Pendiente[] {
  const pasos: (Omit<Pendiente, 'urgente'> & { readonly falta: boolean })[] = [
    {
      id: 'arranque-caja',
      falta: hay.cajas === 0,
      texto: 'Abre tu caja por primera vez para empezar a cobrar',
      accion: 'Ir a Caja',
      path: '/pos/caja',
    },
    {
      id: 'arranque-pedido',
      falta: hay.pedidos === 0,
      texto: 'Haz tu primer pedido de prueba y cóbralo',
      accion: 'Hacer pedido',
      path: '/pos/caja',
    },
    {
      id: 'arranque-ubicacion',
      falta: !hay.ubicada,
      texto: hay.conEnvios
        ? 'Marca la ubicación de tu sucursal: sin ella no se calculan los envíos a domicilio'
        : 'Marca la ubicación de tu sucursal en el mapa',
      accion: 'Ir a Sucursales',
      path: '/pos/sucursales',
    },
    {
      id: 'arranque-zona',
      falta: hay.ubicada && hay.conEnvios && !hay.conZona,
      texto: 'Di hasta dónde repartes: sin zona de reparto no llegan pedidos a domicilio en línea',
      accion: 'Ir a Sucursales',
      path: '/pos/sucursales',
    },
    {
      id: 'arranque-menu',
      falta: hay.platillos === 0,
      texto: 'Agrega los platillos de tu menú',
      accion: 'Ir al Menú',
      path: '/pos/menu-admin?tab=products',
    },
    {
      id: 'arranque-fotos',
      falta: hay.platillos > 0 && hay.sinFoto > 0,
      texto: `${cuantos(hay.sinFoto, 'platillo sin foto', 'platillos sin foto')}: con foto se venden más en tu tienda en línea`,
      accion: 'Agregar fotos',
      path: '/pos/menu-admin?tab=products',
    },
    {
      id: 'arranque-pagos',
      falta: !hay.conPagos,
      texto: 'Conecta los pagos con tarjeta (Stripe o Mercado Pago)',
      accion: 'Conectar',
      path: '/pos/configuracion?tab=integraciones',
    },
  ]
  return pasos.filter(({ falta }) => falta).map(({ falta: _, ...paso }) => ({ ...paso, urgente: false }))
}
