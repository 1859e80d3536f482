/*
 * Turns the state of a branch into words: four figures for the strip on top and one line for each
 * tab. Both draw on the same helpers, `estadoDeHoy`, `enLinea` and `encendido`, so they agree on
 * whether the branch is open and takes orders. Everything is computed from the
 * `EstadoDeConfiguracion` passed in; nothing is read or kept here.
 */
import type { AjustesPedidos } from '@/admin/configuracion/AjustesPedidos.ts'
import type { IdPestana } from '@/admin/configuracion/pestanas.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { EstorboDelSitio } from '@/core/empresa/estorbosDelSitio.ts'
import type { CifraDeTira } from '@/core/marco/StatStrip.tsx'

export interface EstadoDeConfiguracion {
  readonly ajustes: AjustesPedidos
  /** Why the branch is closed today; null: it is not; undefined: nobody knows yet. */
  readonly cierreHoy: string | null | undefined
  /** As settings name weekdays. */
  readonly diaDeHoy: string
  /**
   * What keeps the site from taking orders although its switch is on.
   */
  readonly estorbos: readonly EstorboDelSitio[]
  readonly clubActivo: boolean | undefined
  readonly nombreClub: string
}

/**
 * This and `EN_PAUSA` are also compared with in `resumenDePestana`, so the text shown and the case
 * tested cannot drift apart.
 */
const NO_ABRE = 'Hoy no abre'
const EN_PAUSA = 'En pausa'
const entero = (monto: number) => formatearMoneda(monto, 'corto')

const abreHoy = ({ ajustes, diaDeHoy }: EstadoDeConfiguracion) => ajustes.web_schedule_days.includes(diaDeHoy)

function estadoDeHoy(estado: EstadoDeConfiguracion): string {
  const { ajustes, cierreHoy } = estado
  // Unknown must come before the test for null, or a branch would be called closed while the
  // answer is on its way.
  if (cierreHoy === undefined) return '…'
  if (cierreHoy !== null) return 'Cerrado hoy'
  return abreHoy(estado) ? `${ajustes.web_open_time}–${ajustes.web_close_time}` : NO_ABRE
}

/** Whether the site takes orders, and not only whether it is told to. */
function enLinea({ ajustes, estorbos }: EstadoDeConfiguracion): Pick<CifraDeTira, 'valor' | 'nota' | 'tono'> {
  // The order sets which reason is told when several hold: the switch first, then what stops the
  // whole site, and last whether any channel is left.
  if (!ajustes.web_enabled) return { valor: 'Apagados', tono: 'destructive' }
  if (estorbos.includes('suspendida')) {
    return { valor: EN_PAUSA, nota: 'Tu restaurante está suspendido', tono: 'destructive' }
  }
  if (estorbos.includes('sin_caja')) {
    return { valor: EN_PAUSA, nota: 'No responde la Caja que imprime las comandas', tono: 'destructive' }
  }
  // A missing zone stops only delivery. With pickup on, the site still counts as on; with pickup
  // off, the note tells a missing zone from two channels switched off.
  if (!ajustes.pickup_enabled && (!ajustes.delivery_enabled || estorbos.includes('sin_zona'))) {
    return {
      valor: 'No llegan',
      nota: ajustes.delivery_enabled ? 'Falta la zona de reparto' : 'Ni a domicilio ni para recoger',
      tono: 'destructive',
    }
  }
  return { valor: 'Encendidos' }
}

export function cifrasDeConfiguracion(estado: EstadoDeConfiguracion): CifraDeTira[] {
  const { ajustes, cierreHoy, estorbos, clubActivo, nombreClub } = estado
  // The tests pick these figures by position, so a new one in between shifts them.
  return [
    {
      etiqueta: 'Hoy',
      valor: estadoDeHoy(estado),
      tono: cierreHoy || !abreHoy(estado) ? 'destructive' : 'success',
    },
    { etiqueta: 'Pedidos en línea', ...enLinea(estado) },
    {
      etiqueta: 'Domicilio',
      ...(ajustes.delivery_enabled && estorbos.includes('sin_zona')
        ? { valor: 'No', nota: 'Falta la zona de reparto' }
        : {
            valor: ajustes.web_enabled && ajustes.delivery_enabled ? entero(ajustes.delivery_fee) : 'No',
            ...(ajustes.delivery_enabled && { nota: `Mínimo ${entero(ajustes.delivery_min_order)}` }),
          }),
    },
    { etiqueta: nombreClub, valor: encendido(clubActivo) || '…' },
  ]
}

/** What a tab holds, in a line for whoever looks for it. */
export function resumenDePestana(id: IdPestana, estado: EstadoDeConfiguracion): string {
  const { ajustes, cierreHoy, estorbos, clubActivo } = estado
  switch (id) {
    case 'horario': {
      if (cierreHoy) return `Cerrado hoy · ${cierreHoy}`
      const hoy = estadoDeHoy(estado)
      return hoy === NO_ABRE ? hoy : `Hoy ${hoy}`
    }
    case 'pedidos': {
      const { valor, nota } = enLinea(estado)
      if (!ajustes.web_enabled) return 'Apagados'
      // Both cases that give `EN_PAUSA` carry a note, so the line does not end in `undefined`. `No
      // llegan` is not caught here: the channels below tell it in their own words.
      if (valor === EN_PAUSA) return `${valor} · ${nota}`
      const domicilio = !ajustes.delivery_enabled
        ? 'Sin domicilio'
        : estorbos.includes('sin_zona')
          ? 'Falta la zona de reparto'
          : `Domicilio ${entero(ajustes.delivery_fee)}`
      // Pickup is named only when it is on. With a fee of 35 the line reads `Domicilio $35 ·
      // Recoger`.
      return ajustes.pickup_enabled ? `${domicilio} · Recoger` : domicilio
    }
    case 'caja':
      return 'PIN para eliminar productos'
    case 'club':
      // Empty while unknown, where the figure in the strip shows `…`.
      return encendido(clubActivo)
    case 'marca':
      return 'Logo, colores y contacto'
    case 'ticket':
      return 'Diseño del ticket de la cuenta'
    case 'integraciones':
      return 'Pagos, correo, SMS, cocina, API'
  }
}

/**
 * Undefined gives an empty text, which is falsy, so a caller can put its own sign in its place
 * with `||`.
 */
function encendido(activo: boolean | undefined): string {
  return activo === undefined ? '' : activo ? 'Encendido' : 'Apagado'
}
