import { caja, type Derechos } from './Derechos.ts'

export const reparto: Derechos = {
  tablas: {
    delivery_assignments: {
      agregar: { pueden: caja, con: { status: 'assigned' } },
      'cambiar driver_id': {
        pueden: caja,
        con: { driver_id: '$yo', status: 'assigned' },
        nuevo: '10000000-0000-4000-8000-000000000106',
      },
      // How far a delivery is its driver says, and nobody else.
      'cambiar status': {
        pueden: ['repartidor'],
        con: { driver_id: '$yo', status: 'assigned' },
        nuevo: 'en_route',
      },
    },
  },
  funciones: {},
}
