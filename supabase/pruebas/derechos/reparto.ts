import { caja, type Derechos } from './Derechos.ts'

export const reparto: Derechos = {
  tablas: {
    delivery_assignments: {
      agregar: caja,
      cambiar: caja,
      // Each driver may change his own deliveries.
      'cambiar status': {
        pueden: [...caja, 'repartidor'],
        con: { driver_id: '$yo', status: 'assigned' },
        nuevo: 'en_route',
      },
    },
  },
  funciones: {},
}
