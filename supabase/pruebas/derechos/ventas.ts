import { admin, administracion, caja, cocina, type Derechos, meseros, personal } from './Derechos.ts'

const deColega = '30000000-0000-4000-8000-000000000009'
/** A cash session of the person's own, and one of a colleague's, which is not to be used. */
const conCaja = `
  insert into cash_register_sessions (id, user_id, branch_id, opening_balance)
    values ('${deColega}', '10000000-0000-4000-8000-000000000106', '$branches', 0);
  update cash_register_sessions set status = 'closed', closed_at = now() where user_id = '$yo' and status = 'open';
  insert into cash_register_sessions (id, user_id, branch_id, opening_balance) values ('$yo', '$yo', '$branches', 0)`
const abierta = { id: '$yo', user_id: '$yo', status: 'open', closed_at: null }
const sinPagar = { status: 'pendiente', paid_at: null }

export const ventas: Derechos = {
  tablas: {
    cash_register_sessions: {
      agregar: { pueden: caja, con: abierta, antes: conCaja },
      cambiar: { pueden: caja, con: abierta, antes: conCaja },
    },
    cash_withdrawals: {
      agregar: { pueden: caja, con: { user_id: '$yo', session_id: '$yo' }, antes: conCaja },
    },
    floor_plan_areas: { agregar: admin, cambiar: admin, borrar: admin },
    orders: {
      'cambiar table_id': { pueden: [...caja, 'mesero'], con: sinPagar },
      'cambiar driver_id': { pueden: caja, con: sinPagar },
    },
    restaurant_tables: {
      agregar: admin,
      cambiar: admin,
      'cambiar status': [...caja, 'mesero'],
      borrar: admin,
    },
  },
  funciones: {
    abrir_caja: caja,
    cancelar_pedido: meseros,
    check_void_pin: meseros,
    cobrar_cuenta: {
      pueden: caja,
      con: { p_pagos: [], p_session_id: '$yo' },
      nunca: { p_session_id: deColega },
      antes: conCaja,
    },
    crear_pedido_local: meseros,
    declarar_cierre: caja,
    eliminar_venta: ['admin', 'encargado'],
    levantar_pedido_de_llamada: [...administracion, 'call_center'],
    registrar_conflicto_sync: personal,
    registrar_consumo_interno: {
      pueden: [...cocina, 'repartidor', 'call_center', 'sin_rol'],
      con: { p_items: [] },
    },
    registrar_dispositivo_pos: meseros,
    registrar_retiro: {
      pueden: caja,
      con: { p_session_id: '$yo' },
      nunca: { p_session_id: deColega },
      antes: conCaja,
    },
    // Others than managers leave a note.
    resolver_conflicto_sync: { pueden: meseros, con: { p_id: '$conflictos_sync' } },
    set_pin_cancelacion: admin,
    void_order_item: meseros,
    void_order_item_offline: meseros,
  },
}
