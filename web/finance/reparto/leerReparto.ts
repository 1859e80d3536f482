import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { type DeudaPorAcreedor, deudasPorAcreedor } from '@/finance/gastos/deudasPorAcreedor.ts'
import { finDeMes, mesSiguiente } from '@/finance/libros/fechasDeLibros.ts'
import { mensualizar } from '@/finance/montos/mensualizar.ts'
import type { ConfiguracionReparto, Reparto, SocioReparto } from '@/finance/reparto/calcularReparto.ts'
import {
  leerResultadosPeriodo,
  type ResultadosPeriodo,
  resultadosGuardados,
} from '@/finance/resultados/ResultadosPeriodo.ts'

const SIN_CONFIGURAR: ConfiguracionReparto = { aguinaldo_dias: 15, iva_pct: 0, isr_pct: 0, reserva_fija: 0 }

export interface SocioGuardado extends SocioReparto {
  readonly id: string
}

export interface RepartoRegistrado {
  /** The month's first day. */
  readonly mes: string
  readonly registrado_at: string
  readonly datos: Reparto
}

/** What holds for every month of a branch. */
export interface BaseDeReparto {
  readonly config: ConfiguracionReparto
  readonly socios: readonly SocioGuardado[]
  readonly nominaMensual: number
  readonly registrados: readonly RepartoRegistrado[]
}

export async function leerBaseDeReparto(sucursal: string): Promise<BaseDeReparto> {
  const [config, socios, nomina, registrados] = await Promise.all([
    clienteBackend
      .from('reparto_config')
      .select('aguinaldo_dias, iva_pct, isr_pct, reserva_fija')
      .eq('branch_id', sucursal)
      .maybeSingle()
      .throwOnError(),
    clienteBackend
      .from('reparto_socios')
      .select('id, nombre, porcentaje')
      .eq('branch_id', sucursal)
      .order('created_at')
      .order('id')
      .throwOnError(),
    traerTodo(() =>
      clienteBackend
        .from('payroll')
        .select('salary, payment_frequency')
        .eq('branch_id', sucursal)
        .eq('is_active', true)
        .order('id'),
    ),
    clienteBackend
      .from('repartos_mes')
      .select('mes, registrado_at, datos')
      .eq('branch_id', sucursal)
      .order('mes', { ascending: false })
      .throwOnError(),
  ])
  return {
    config: config.data ?? SIN_CONFIGURAR,
    socios: socios.data,
    nominaMensual: nomina.reduce(
      (suma, { salary, payment_frequency }) => suma + mensualizar(salary, payment_frequency),
      0,
    ),
    registrados: registrados.data as unknown as RepartoRegistrado[],
  }
}

export interface MesDeReparto {
  readonly resultados: ResultadosPeriodo
  readonly cerrado: boolean
  readonly gastosPorRevisar: number
  readonly cargosSinGasto: number
  readonly cuentasAbiertas: number
  /** What the branch owes today, of whatever month. */
  readonly deudas: readonly DeudaPorAcreedor[]
}

/** A month, named by its first day. One that is closed has the figures with which it was closed. */
export async function leerMesDeReparto(sucursal: string, mes: string): Promise<MesDeReparto> {
  const fin = finDeMes(mes)
  const [abre, cierra] = [mes, mesSiguiente(mes)].map((dia) => inicioDelDia(dia).toISOString()) as [
    string,
    string,
  ]
  const contar = { count: 'exact', head: true } as const
  const [enVivo, cierre, porRevisar, cargos, abiertas, porPagar] = await Promise.all([
    leerResultadosPeriodo(sucursal, mes, fin),
    clienteBackend
      .from('cierres_mes')
      .select('datos')
      .eq('branch_id', sucursal)
      .eq('mes', mes)
      .maybeSingle()
      .throwOnError(),
    clienteBackend
      .from('expenses')
      .select('id', contar)
      .eq('branch_id', sucursal)
      .eq('needs_review', true)
      .gte('expense_date', mes)
      .lte('expense_date', fin)
      .throwOnError(),
    // The card belongs to the restaurant, not to one of its branches.
    clienteBackend
      .from('mp_cargos')
      .select('id', contar)
      .eq('estado', 'approved')
      .eq('ignorado', false)
      .is('expense_id', null)
      .gte('fecha', abre)
      .lt('fecha', cierra)
      .throwOnError(),
    clienteBackend
      .from('orders')
      .select('id', contar)
      .eq('branch_id', sucursal)
      .not('status', 'in', '(pagado,cancelado)')
      .gte('created_at', abre)
      .lt('created_at', cierra)
      .throwOnError(),
    traerTodo(() =>
      clienteBackend
        .from('expenses')
        .select('amount, por_pagar_a')
        .eq('branch_id', sucursal)
        .not('por_pagar_a', 'is', null)
        .is('pagado_en', null)
        .order('expense_date')
        .order('id'),
    ),
  ])
  return {
    resultados: cierre.data ? resultadosGuardados(cierre.data.datos) : enVivo,
    cerrado: cierre.data !== null,
    gastosPorRevisar: porRevisar.count ?? 0,
    cargosSinGasto: cargos.count ?? 0,
    cuentasAbiertas: abiertas.count ?? 0,
    deudas: deudasPorAcreedor(porPagar),
  }
}
