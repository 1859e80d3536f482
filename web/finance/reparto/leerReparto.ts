import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { paisEmpresa } from '@/core/empresa/empresaActual.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { type DeudaPorAcreedor, deudasPorAcreedor } from '@/finance/gastos/deudasPorAcreedor.ts'
import { type CambioDesdeCierre, cambioDesdeCierre } from '@/finance/inversion/cambioDesdeCierre.ts'
import { finDeMes, mesSiguiente } from '@/finance/libros/fechasDeLibros.ts'
import { mensualizar } from '@/finance/montos/mensualizar.ts'
import type { ConfiguracionReparto, Reparto, SocioReparto } from '@/finance/reparto/calcularReparto.ts'
import {
  leerResultadosPeriodo,
  type ResultadosPeriodo,
  resultadosGuardados,
} from '@/finance/resultados/ResultadosPeriodo.ts'

const sinConfigurar = (): ConfiguracionReparto => ({
  aguinaldo_dias: paisEmpresa().diasExtra,
  iva_pct: 0,
  isr_pct: 0,
  reserva_fija: 0,
})

export interface SocioGuardado extends SocioReparto {
  readonly id: string
}

export interface RepartoRegistrado {
  /** The month's first day. */
  readonly mes: string
  readonly registrado_at: string
  readonly datos: Reparto & { readonly config: ConfiguracionReparto }
}

/** What holds for every month of a branch. */
export interface BaseDeReparto {
  readonly config: ConfiguracionReparto
  /** Whether somebody has saved it, or it is what the country begins with. */
  readonly configurado: boolean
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
    config: config.data ?? sinConfigurar(),
    configurado: config.data !== null,
    socios: socios.data,
    nominaMensual: nomina.reduce(
      (suma, { salary, payment_frequency }) => suma + mensualizar(salary, payment_frequency),
      0,
    ),
    registrados: registrados.data as unknown as RepartoRegistrado[],
  }
}

/** What keeps the terminals' commission from being known. */
export interface ComisionPorLeer {
  /** Days with card payments of which the terminals' service was not asked, and between which dates they lie. */
  readonly dias: number
  readonly desde: string | null
  readonly hasta: string | null
  /** Terminals that are no branch's. */
  readonly terminales: readonly string[]
}

export interface MesDeReparto {
  readonly resultados: ResultadosPeriodo
  readonly cerrado: boolean
  /** Since the month was closed; null while it is open, or nothing has changed. */
  readonly cambio: CambioDesdeCierre | null
  readonly gastosPorRevisar: number
  readonly cargosSinGasto: number
  readonly cuentasAbiertas: number
  readonly comision: ComisionPorLeer
  /** What the branch owes today, of whatever month. */
  readonly deudas: readonly DeudaPorAcreedor[]
}

const contar = { count: 'exact', head: true } as const
const limitesDelMes = (mes: string) =>
  [mes, mesSiguiente(mes)].map((dia) => inicioDelDia(dia).toISOString()) as [string, string]

/** Orders of a month that nobody has paid yet. They will belong to it, also when it is closed by then. */
async function contarCuentasAbiertas(sucursal: string, mes: string): Promise<number> {
  const [abre, cierra] = limitesDelMes(mes)
  const { count } = await clienteBackend
    .from('orders')
    .select('id', contar)
    .eq('branch_id', sucursal)
    .not('status', 'in', '(pagado,cancelado)')
    .gte('created_at', abre)
    .lt('created_at', cierra)
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return count ?? 0
}

/** A month, named by its first day. One that is closed has the figures with which it was closed. */
export async function leerMesDeReparto(sucursal: string, mes: string): Promise<MesDeReparto> {
  const fin = finDeMes(mes)
  const [abre, cierra] = limitesDelMes(mes)
  const [enVivo, cierre, porRevisar, cargos, abiertas, comision, porPagar] = await Promise.all([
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
    contarCuentasAbiertas(sucursal, mes),
    clienteBackend
      .rpc('comision_por_leer', { p_branch: sucursal, p_desde: mes, p_hasta: fin })
      .abortSignal(limiteDeEspera())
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
  const alCerrar = cierre.data && resultadosGuardados(cierre.data.datos)
  return {
    resultados: alCerrar ?? enVivo,
    cerrado: alCerrar !== null,
    cambio: alCerrar && cambioDesdeCierre(alCerrar, enVivo),
    gastosPorRevisar: porRevisar.count ?? 0,
    cargosSinGasto: cargos.count ?? 0,
    cuentasAbiertas: abiertas,
    comision: conForma<ComisionPorLeer>(comision.data),
    deudas: deudasPorAcreedor(porPagar),
  }
}

/** Whether a month still is as it was shown: a colleague may have written down an expense meanwhile. */
export async function comprobarReparto(
  sucursal: string,
  mes: string,
  base: BaseDeReparto,
  delMes: MesDeReparto,
): Promise<Error | null> {
  try {
    const ahora = await Promise.all([leerBaseDeReparto(sucursal), leerMesDeReparto(sucursal, mes)])
    return JSON.stringify(ahora) === JSON.stringify([base, delMes])
      ? null
      : new Error('Los números del mes cambiaron mientras lo tenías abierto. Revísalos y registra otra vez.')
  } catch (causa) {
    return causa instanceof Error ? causa : new Error('No se pudieron leer los números del mes.')
  }
}
