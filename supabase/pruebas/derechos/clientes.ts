import { admin, administracion, caja, cuentas, type Derechos } from './Derechos.ts'

const ventas = [...caja, 'call_center'] as const

export const clientes: Derechos = {
  tablas: {
    customer_addresses: { agregar: ventas, cambiar: administracion, borrar: administracion },
    customers: { agregar: ventas, cambiar: administracion, borrar: administracion },
    // Everybody may delete his own device.
    device_tokens: { borrar: { pueden: cuentas, con: { user_id: '$yo' } } },
  },
  funciones: {
    caja_ligar_cliente: caja,
    cliente_reunir: administracion,
    club_ajuste: administracion,
    club_autorizar: caja,
    club_buscar: caja,
    club_estado: administracion,
    club_guardar_config: admin,
    club_inscribir: administracion,
    club_pedir_codigo: caja,
    // Counts as a write because it writes off balance that has expired.
    club_resumen: administracion,
    registrar_dispositivo: cuentas,
  },
}
