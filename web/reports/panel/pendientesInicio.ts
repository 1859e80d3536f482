import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { EstorboDelSitio } from '@/core/empresa/estorbosDelSitio.ts'
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { type Corte, difiere } from '@/reports/panel/leerCorte.ts'
import type { Pendiente } from '@/reports/panel/Pendiente.ts'

export interface LoPendiente {
  /** What devices did without network and the books do not bear out. */
  readonly diferencias: number
  /** Outside services that do not take the restaurant's account any more. */
  readonly servicios: number
  /** Why the site refuses every order, though it is told to take them. */
  readonly estorbos: readonly EstorboDelSitio[]
  readonly corte: Corte | null
  readonly cajasDeAyer: number
  /** Whoever opened them has left, or works elsewhere: the administration counts and closes them. */
  readonly cajasSinCajero: number
  readonly mesSinCajero: string | null
  readonly pedidosDeAyer: number
  readonly mesDePedidos: string | null
  readonly gastos: number
  readonly todosPorWhatsApp: boolean
  /** In which month (`YYYY-MM`) the latest of them lies: its list opens there. */
  readonly mesDeGastos: string | null
  readonly cargos: number
  readonly mesDeCargos: string | null
  readonly problemas: number
  readonly checklistsVencidos: number
  readonly checklistsPorAprobar: number
}

/** The alerts of the home panel, in the order in which they are shown. `cerrada`: the branch has neither till nor people. */
export function pendientesInicio(hay: LoPendiente, cerrada = false): Pendiente[] {
  const diferencia = hay.corte?.discrepancy ?? 0
  const siHay = (n: number, pendiente: Pendiente) => (n > 0 ? [pendiente] : [])
  const mesDelCorte = hay.corte?.closed_at ? fechaEnZona(hay.corte.closed_at).slice(0, 7) : null
  const alCorte = { accion: 'Ver cortes', path: enMes('/pos/reportes?tab=caja', mesDelCorte), urgente: true }
  const aCaja = { accion: 'Ir a Caja', path: '/pos/caja', urgente: true }
  const aChecklists = { accion: 'Ver', path: '/pos/checklists?tab=assignments', urgente: false }
  return [
    ...siHay(hay.estorbos.includes('suspendida') ? 1 : 0, {
      id: 'suspendida',
      texto: 'Tu restaurante está suspendido: el sitio no recibe pedidos',
      accion: 'Ver',
      path: '/pos/configuracion?tab=pedidos',
      urgente: true,
    }),
    ...siHay(hay.estorbos.includes('sin_caja') ? 1 : 0, {
      id: 'sinCaja',
      texto: 'El sitio no recibe pedidos: no responde la Caja que imprime las comandas',
      accion: 'Revisar',
      path: '/pos/areas-admin',
      urgente: true,
    }),
    ...siHay(hay.servicios, {
      id: 'servicios',
      texto:
        hay.servicios === 1
          ? 'Un servicio conectado ya no acepta tu cuenta'
          : `${hay.servicios} servicios conectados ya no aceptan tu cuenta`,
      accion: 'Revisar',
      path: '/pos/configuracion?tab=integraciones',
      urgente: true,
    }),
    ...siHay(hay.diferencias, {
      id: 'diferencias',
      texto: `${cuantos(hay.diferencias, 'diferencia', 'diferencias')} de caja por revisar`,
      ...alCorte,
      accion: 'Revisar',
    }),
    ...siHay(difiere(hay.corte) ? 1 : 0, {
      id: 'corte',
      texto: `${hay.corte?.esUltimo ? 'Último' : 'Un'} corte (${diaYMes(hay.corte?.closed_at ?? '')}) con ${
        diferencia < 0 ? 'faltante' : 'sobrante'
      } de ${formatearMoneda(Math.abs(diferencia), 'lista')}`,
      ...alCorte,
    }),
    ...siHay(hay.cajasSinCajero, {
      id: 'sinCajero',
      texto: 'Hay una caja abierta que su cajero ya no puede cerrar',
      ...alCorte,
      accion: 'Cerrarla',
      path: enMes('/pos/reportes?tab=caja', hay.mesSinCajero),
    }),
    ...siHay(hay.cajasDeAyer, { id: 'caja', texto: 'Hay una caja abierta desde otro día', ...aCaja }),
    ...siHay(hay.pedidosDeAyer, {
      id: 'ordenes',
      texto: `${cuantos(hay.pedidosDeAyer, 'pedido', 'pedidos')} de días anteriores sin cerrar`,
      ...aCaja,
      ...(cerrada && { accion: 'Ver ventas', path: enMes('/pos/reportes?tab=ventas', hay.mesDePedidos) }),
    }),
    ...siHay(hay.gastos, {
      id: 'gastos',
      texto: `${cuantos(hay.gastos, 'gasto', 'gastos')}${hay.todosPorWhatsApp ? ' por WhatsApp' : ''} por revisar`,
      accion: 'Revisar',
      path: enMes('/pos/contabilidad?tab=expenses', hay.mesDeGastos),
      urgente: false,
    }),
    ...siHay(hay.cargos, {
      id: 'cargos',
      texto: `${cuantos(hay.cargos, 'cargo', 'cargos')} de la tarjeta sin gasto registrado`,
      accion: 'Revisar',
      path: enMes('/pos/contabilidad?tab=expenses&vista=tarjeta', hay.mesDeCargos),
      urgente: false,
    }),
    ...siHay(hay.problemas, {
      id: 'problemas',
      texto: `${cuantos(hay.problemas, 'problema reportado', 'problemas reportados')} en checklists desde ayer`,
      ...aChecklists,
      urgente: true,
    }),
    ...siHay(cerrada ? 0 : hay.checklistsVencidos, {
      id: 'vencidos',
      texto: cuantos(hay.checklistsVencidos, 'checklist vencido', 'checklists vencidos'),
      ...aChecklists,
    }),
    ...siHay(cerrada ? 0 : hay.checklistsPorAprobar, {
      id: 'aprobar',
      texto: `${cuantos(hay.checklistsPorAprobar, 'checklist', 'checklists')} por aprobar`,
      ...aChecklists,
      accion: 'Aprobar',
    }),
  ]
}

const enMes = (ruta: string, mes: string | null) => (mes ? `${ruta}&mes=${mes}` : ruta)

/** "21 de dic" */
function diaYMes(momento: string): string {
  const parte = (opciones: Intl.DateTimeFormatOptions) =>
    formatoDeFecha('es-MX', { timeZone: zonaHorariaActiva(), ...opciones }).format(new Date(momento))
  return momento && `${parte({ day: 'numeric' })} de ${parte({ month: 'short' })}`
}
