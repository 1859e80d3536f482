import { admin, administracion, type Derechos, encargados } from './Derechos.ts'

const todo = { agregar: administracion, cambiar: administracion, borrar: administracion }
/** Money that was paid out, and who owns what. */
const delAdmin = { agregar: admin, borrar: admin }

export const finanzas: Derechos = {
  tablas: {
    additional_income: { agregar: administracion, borrar: administracion },
    costos_centrales: delAdmin,
    expense_items: { cambiar: { pueden: administracion, con: { status: 'pendiente' }, nuevo: 'ignorado' } },
    expenses: { ...todo, agregar: encargados },
    fixed_expenses: { agregar: administracion, cambiar: administracion },
    inversion_aportaciones: delAdmin,
    inversion_participaciones: delAdmin,
    inversion_repartos: delAdmin,
    pagos_fijos: delAdmin,
    pagos_nomina: delAdmin,
    payroll: { agregar: administracion, cambiar: administracion },
    reparto_config: { agregar: admin, cambiar: admin },
    reparto_socios: delAdmin,
    repartos_mes: delAdmin,
    saldos_movimientos: delAdmin,
  },
  funciones: {
    aplicar_partida_gasto: {
      pueden: administracion,
      con: { p_item: '$expense_items', p_qty: 5, p_ingredient: '$ingredients' },
      antes: "update expense_items set status = 'pendiente'",
    },
    cerrar_mes_sucursal: admin,
    mp_marcar_cargo: { pueden: administracion, con: { p_id: '1' } },
    mp_marcar_revisado: { pueden: administracion, con: { p_id: '1' } },
    mp_permitir: administracion,
    reabrir_partida_gasto: { pueden: administracion, con: { p_item: '$expense_items' } },
    terminar_recurrente: { pueden: administracion, con: { p_id: '$payroll' } },
  },
}
