import { expect, test } from 'vitest'
import { decidirAcceso } from '@/app/rutas/decidirAcceso.ts'
import { RUTAS_DEL_PERSONAL } from '@/app/rutas/rutasDelPersonal.ts'
import { GRUPOS_NAV_POS } from '@/core/marco/navegacion/gruposNavPos.ts'
import type { Rol } from '@/core/sesion/Rol.ts'
import { rutaInicioPorRol } from '@/core/sesion/rutaInicioPorRol.ts'

const cajero = { conSesion: true, cargando: false, role: 'cajero', companyId: 'c1', esPlataforma: null }
const sinPuesto = { ...cajero, role: null }
const ir = (ruta: string) => ({ tipo: 'ir', ruta })

test.each([
  ['while the session loads', { ...cajero, conSesion: false, cargando: true }, { tipo: 'esperar' }],
  ['signed out', { ...cajero, conSesion: false, role: null }, ir('/pos')],
  ['with the right role', cajero, { tipo: 'pasar' }],
  ['with another role', { ...cajero, role: 'mesero' }, ir('/pos/mesas')],
  ['without a role, before the platform is asked', sinPuesto, { tipo: 'esperar' }],
  ['without a role', { ...sinPuesto, esPlataforma: false }, ir('/pos')],
  ['without a restaurant', { ...cajero, companyId: null, esPlataforma: false }, ir('/pos')],
  ['as the platform’s operator', { ...sinPuesto, esPlataforma: true }, ir('/plataforma')],
  ['with a role that nobody knows', { ...cajero, role: 'toString' }, { tipo: 'rolDesconocido' }],
])('the till %s', (_caso, persona, esperado) => {
  expect(decidirAcceso(persona, ['admin', 'cajero'])).toEqual(esperado)
})

test('whoever is sent home may stay there', () => {
  const roles: readonly Rol[] = [
    'encargado',
    'cajero',
    'mesero',
    'repartidor',
    'call_center',
    'inversionista',
    'sin_rol',
  ]
  for (const rol of roles) {
    const inicio = RUTAS_DEL_PERSONAL.find(({ path }) => path === rutaInicioPorRol(rol))
    expect(inicio?.roles, rol).toContain(rol)
  }
})

test.each(GRUPOS_NAV_POS.flatMap(({ items }) => items))(
  '$label is open to all who see its link',
  (enlace) => {
    const pantalla = RUTAS_DEL_PERSONAL.find(({ path }) => path === enlace.path)
    expect(pantalla).toBeDefined()
    for (const rol of pantalla?.roles ? enlace.roles : []) expect(pantalla?.roles).toContain(rol)
  },
)
