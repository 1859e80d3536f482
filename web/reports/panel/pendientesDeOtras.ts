import { cuantos } from '@/core/texto/cuantos.ts'
import type { Pendiente } from '@/reports/panel/Pendiente.ts'

export interface EnOtras {
  /** In which branch each thing waits. */
  readonly urgentes: readonly string[]
  readonly demas: readonly string[]
  /** What delivery costs, in all branches. */
  readonly envios: readonly {
    readonly branch_id: string | null
    /** Whether guests order there without anybody's help. */
    readonly web_enabled: boolean | null
    readonly delivery_enabled: boolean | null
    readonly delivery_fee: number | null
    /** Whether somebody has said that it is free. */
    readonly envio_gratis: boolean | null
  }[]
}

export interface Sucursal {
  readonly id: string
  readonly name: string
  readonly is_active: boolean
}

/** What an owner of several branches would only see after changing to each of them. */
export function pendientesDeOtras(
  { urgentes, demas, envios }: EnOtras,
  sucursales: readonly Sucursal[],
  { puedeCobrarEnvio }: { readonly puedeCobrarEnvio: boolean },
): Pendiente[] {
  const cobran = envios.some(({ delivery_fee }) => Number(delivery_fee) > 0)
  return sucursales.flatMap(({ id: sucursal, name, is_active }): Pendiente[] => {
    const urge = urgentes.includes(sucursal)
    const hay = [...urgentes, ...demas].filter((una) => una === sucursal).length
    const regala = envios.find(
      (una) =>
        una.branch_id === sucursal &&
        una.delivery_enabled !== false &&
        !(Number(una.delivery_fee) > 0 || una.envio_gratis),
    )
    return [
      ...(puedeCobrarEnvio && is_active && cobran && regala
        ? [
            {
              id: `envio-${sucursal}`,
              texto: `${name} no cobra envío, y otra sucursal sí: di cuánto cuesta, o 0 si es gratis`,
              accion: 'Decirlo',
              path: '/pos/configuracion?tab=pedidos',
              // Each order from the site costs the way there.
              urgente: regala.web_enabled !== false,
              sucursal,
            },
          ]
        : []),
      ...(hay > 0
        ? [
            {
              id: `otra-${sucursal}`,
              texto: `${cuantos(hay, 'pendiente', 'pendientes')} en ${name}`,
              accion: 'Ver',
              path: '/pos/dashboard',
              urgente: urge,
              sucursal,
            },
          ]
        : []),
    ]
  })
}
