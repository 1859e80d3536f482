import { administracion, cocina as cocineros, cuentas, type Derechos } from './Derechos.ts'

/** Older times are the record of how long the kitchen took. */
const reciente = new Date().toISOString()

export const cocina: Derechos = {
  tablas: {
    kitchen_completed_batches: {
      agregar: cocineros,
      borrar: { pueden: cocineros, con: { completed_at: reciente } },
    },
    kitchen_crossed_items: {
      // Cooks see open orders and those of the last day, whatever hour it is in the demo restaurant.
      agregar: {
        pueden: cocineros,
        antes: `update orders set status = 'pendiente', paid_at = null
          where id = (select order_id from order_items where id = '$order_items')`,
      },
      borrar: { pueden: cocineros, con: { crossed_at: reciente } },
    },
    kitchen_settings: { cambiar: administracion },
    work_areas: { agregar: administracion, cambiar: administracion, borrar: administracion },
  },
  funciones: {
    confirmar_comanda: {
      pueden: cocineros,
      con: { p_area: null },
      antes: `insert into privado.comandas_reclamadas (branch_id, batch_id, device_id) values ('$branches', '1', '1')`,
    },
    guardar_comandera: administracion,
    guardar_impresora_area: administracion,
    kds_entrar: cocineros,
    kds_guardar_pin: administracion,
    kds_marcar_preparando: {
      pueden: cocineros,
      antes: `update orders set status = 'pendiente', paid_at = null where id = '$orders'`,
    },
    kds_reanudar: cocineros,
    // Whoever knows a station's secret may end it.
    kds_salir: {
      pueden: cuentas,
      antes: `insert into privado.estaciones_cocina (token, branch_id, modo) values (privado.huella('1'), '$branches', 'general')`,
    },
    latido_comandera: cocineros,
    reclamar_comanda: cocineros,
  },
}
