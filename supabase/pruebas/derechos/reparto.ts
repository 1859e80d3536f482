import { caja, type Derechos } from './Derechos.ts'

const OTRO = '10000000-0000-4000-8000-000000000201'

export const reparto: Derechos = {
  tablas: {
    delivery_assignments: {
      agregar: { pueden: caja, con: { status: 'assigned' } },
      'cambiar driver_id': {
        pueden: caja,
        con: { driver_id: '$yo', status: 'assigned' },
        // Only to another driver.
        nuevo: OTRO,
        antes: `insert into profiles (user_id, company_id) values ('${OTRO}', '$companies');
          insert into user_roles values ('${OTRO}', '$companies', 'repartidor')`,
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
