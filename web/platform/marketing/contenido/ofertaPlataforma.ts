/*
 * Holds the copy for the device, integration and switching sections as read-only data, so those
 * sections only map over it. Array order is display order, and each title or name also serves as a
 * React key, so it must be unique within its list.
 */
import { Globe, type LucideIcon, Printer, Smartphone, Store } from 'lucide-react'

interface Texto {
  readonly titulo: string
  readonly texto: string
}

/**
 * Each `icon` is the component itself, not a rendered element; the devices section hands it on as
 * a prop.
 */
export const DISPOSITIVOS_PLATAFORMA: readonly (Texto & { readonly icon: LucideIcon })[] = [
  {
    icon: Globe,
    titulo: 'Navegador',
    texto: 'Úsalo en cualquier computadora, tableta o celular. Tus meseros toman la orden en su teléfono.',
  },
  {
    icon: Store,
    titulo: 'Tavrix Caja',
    texto:
      'La app de escritorio para Windows, lista para la caja y sus impresoras. Es la que mejor trabaja sin internet.',
  },
  {
    icon: Smartphone,
    titulo: 'Celular del repartidor',
    texto:
      'Tus repartidores abren sus entregas en el navegador de su teléfono, con la dirección y lo que cobran.',
  },
  {
    icon: Printer,
    titulo: 'Impresoras térmicas',
    texto: 'Tickets y comandas directo a tus impresoras térmicas de tickets.',
  },
]

export const INTEGRACIONES_PLATAFORMA: readonly string[] = [
  'Pago con tarjeta en línea',
  'Mercado Pago',
  'Google Maps',
  'Reseñas de Google',
  'Tu propio dominio',
  'Códigos por SMS',
  'Correo',
  'Impresoras térmicas',
]

/**
 * Order matters: the section numbers the steps by position, so the first entry shows 1 and the
 * last 4. Its wide layout has four columns, so a fifth step would wrap onto a second row.
 */
export const PASOS_CAMBIO: readonly Texto[] = [
  {
    titulo: 'Crea tu cuenta',
    texto: 'Elige el nombre de tu restaurante y su dirección web. Toma un par de minutos.',
  },
  {
    titulo: 'Sube tu menú',
    texto:
      'Sube una foto o el PDF de tu menú: la inteligencia artificial propone los platillos con sus precios y tú los revisas. También sirve un archivo CSV.',
  },
  {
    titulo: 'Invita a tu equipo',
    texto: 'Registra a cajeros, meseros, cocina y repartidores, cada quien con su propio acceso.',
  },
  {
    titulo: 'Empieza a vender',
    texto: 'Cobra en el mostrador y recibe pedidos en línea desde el primer día.',
  },
]
