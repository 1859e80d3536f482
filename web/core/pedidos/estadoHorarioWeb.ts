import type { Fila } from '@/core/backend/Fila.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { sigueAnoche } from '@/core/fechas/jornada.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { SEMANA } from '@/core/fechas/semana.ts'
import { horasDePedidos } from '@/core/pedidos/horasDePedidos.ts'

type AjustesDeHorario = Pick<
  Fila<'business_settings'>,
  'web_enabled' | 'web_open_time' | 'web_close_time' | 'web_schedule_days'
>
export type DiaCerrado = Pick<Fila<'closure_days'>, 'date' | 'branch_id' | 'reason'>

export interface EstadoHorario {
  readonly open: boolean
  readonly label: string
}

interface Sucursal {
  /** Null as long as they are not known: then nothing is said, and the backend decides. */
  readonly ajustes: AjustesDeHorario | null
  readonly zona: string
  /** The branch's own closed days and those of all branches, from yesterday on: after midnight yesterday may go on. */
  readonly cierres: readonly DiaCerrado[]
  /** The kitchen is not connected. */
  readonly pausada: boolean
}

export const SIN_PEDIDOS_EN_LINEA = 'Pedidos en línea no disponibles'
export const AVISO_PAUSA_EN_LINEA = 'Por ahora no estamos recibiendo pedidos en línea'
export const DIAS_WEB_POR_OMISION: readonly string[] = SEMANA.map(({ clave }) => clave)

/** Whether a branch takes orders from the site at this moment. The backend decides the same in `estado_de_pedidos`. */
export function estadoHorarioWeb(
  { ajustes, zona, cierres, pausada }: Sucursal,
  momento = new Date(ahoraServidor()),
): EstadoHorario {
  if (!ajustes) return { open: true, label: '' }
  if (ajustes.web_enabled === false) return { open: false, label: SIN_PEDIDOS_EN_LINEA }
  const horas = horasDePedidos(ajustes)
  const { abre, cierra } = horas
  const dias = ajustes.web_schedule_days ?? DIAS_WEB_POR_OMISION
  const hora = formatoDeFecha('sv-SE', { timeZone: zona, hour: '2-digit', minute: '2-digit' }).format(momento)
  const hoy = fechaEnZona(momento, zona)
  const ayer = masDias(hoy, -1)
  const pasaDeMedianoche = cierra < abre

  // What began yesterday evening is open until it closes, whatever today is.
  let open = sigueAnoche(horas, zona, momento) && motivoDeCierre(ayer, dias, cierres) === null
  if (!open) {
    const motivo = motivoDeCierre(hoy, dias, cierres)
    if (motivo !== null) return { open: false, label: motivo }
    open = hora >= abre && (pasaDeMedianoche || hora <= cierra)
  }
  if (open && pausada) return { open: false, label: AVISO_PAUSA_EN_LINEA }
  return { open, label: `Horario: ${abre}–${cierra}` }
}

/** Why the branch takes no orders on a day, as said on that day; null when it takes some. */
function motivoDeCierre(
  fecha: string,
  dias: readonly string[],
  cierres: readonly DiaCerrado[],
): string | null {
  const deEseDia = cierres.filter(({ date }) => date === fecha)
  const cierre = deEseDia.find(({ branch_id }) => branch_id !== null) ?? deEseDia[0]
  if (cierre) return `Hoy estamos cerrados${cierre.reason ? ` por ${cierre.reason}` : ''}`
  const dia = SEMANA.at(new Date(fecha).getUTCDay() - 1)
  return !dia || dias.includes(dia.clave) ? null : `Hoy ${dia.nombre.toLowerCase()} no abrimos`
}
