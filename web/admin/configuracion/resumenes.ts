import type { AjustesPedidos } from '@/admin/configuracion/AjustesPedidos.ts'
import type { IdPestana } from '@/admin/configuracion/pestanas.ts'
import { formatearCorto } from '@/core/dinero/formatearMoneda.ts'
import type { CifraDeTira } from '@/core/marco/StatStrip.tsx'

export interface EstadoDeConfiguracion {
  readonly ajustes: AjustesPedidos
  /** Why the branch is closed today; null: it is not; undefined: nobody knows yet. */
  readonly cierreHoy: string | null | undefined
  /** As settings name weekdays. */
  readonly diaDeHoy: string
  readonly clubActivo: boolean | undefined
  readonly nombreClub: string
}

const NO_ABRE = 'Hoy no abre'
const entero = (monto: number) => formatearCorto(monto)

const abreHoy = ({ ajustes, diaDeHoy }: EstadoDeConfiguracion) => ajustes.web_schedule_days.includes(diaDeHoy)

function estadoDeHoy(estado: EstadoDeConfiguracion): string {
  const { ajustes, cierreHoy } = estado
  if (cierreHoy === undefined) return '…'
  if (cierreHoy !== null) return 'Cerrado hoy'
  return abreHoy(estado) ? `${ajustes.web_open_time}–${ajustes.web_close_time}` : NO_ABRE
}

export function cifrasDeConfiguracion(estado: EstadoDeConfiguracion): CifraDeTira[] {
  const { ajustes, cierreHoy, clubActivo, nombreClub } = estado
  return [
    {
      etiqueta: 'Hoy',
      valor: estadoDeHoy(estado),
      tono: cierreHoy || !abreHoy(estado) ? 'destructive' : 'success',
    },
    {
      etiqueta: 'Pedidos en línea',
      valor: ajustes.web_enabled ? 'Encendidos' : 'Apagados',
      ...(!ajustes.web_enabled && { tono: 'destructive' }),
    },
    {
      etiqueta: 'Domicilio',
      valor: ajustes.web_enabled && ajustes.delivery_enabled ? entero(ajustes.delivery_fee) : 'No',
      ...(ajustes.delivery_enabled && { nota: `Mínimo ${entero(ajustes.delivery_min_order)}` }),
    },
    { etiqueta: nombreClub, valor: encendido(clubActivo) || '…' },
  ]
}

/** What a tab holds, in a line for whoever looks for it. */
export function resumenDePestana(id: IdPestana, estado: EstadoDeConfiguracion): string {
  const { ajustes, cierreHoy, clubActivo } = estado
  switch (id) {
    case 'horario': {
      if (cierreHoy) return `Cerrado hoy · ${cierreHoy}`
      const hoy = estadoDeHoy(estado)
      return hoy === NO_ABRE ? hoy : `Hoy ${hoy}`
    }
    case 'pedidos': {
      if (!ajustes.web_enabled) return 'Apagados'
      const domicilio = ajustes.delivery_enabled
        ? `Domicilio ${entero(ajustes.delivery_fee)}`
        : 'Sin domicilio'
      return ajustes.pickup_enabled ? `${domicilio} · Recoger` : domicilio
    }
    case 'caja':
      return 'PIN para eliminar productos'
    case 'club':
      return encendido(clubActivo)
    case 'marca':
      return 'Logo, colores y contacto'
    case 'ticket':
      return 'Diseño del ticket de la cuenta'
    case 'integraciones':
      return 'Pagos, correo, SMS, cocina, API'
  }
}

function encendido(activo: boolean | undefined): string {
  return activo === undefined ? '' : activo ? 'Encendido' : 'Apagado'
}
