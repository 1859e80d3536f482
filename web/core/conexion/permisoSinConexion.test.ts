// @vitest-environment happy-dom
import { beforeEach, describe, expect, test } from 'vitest'
import {
  actualizarEmpresaEnPermiso,
  guardarPermisoSinConexion,
  guardarSucursalesEnPermiso,
  leerPermisoSinConexion,
} from '@/core/conexion/permisoGuardado.ts'
import { evaluarPermiso, interpretarPermiso } from '@/core/conexion/permisoSinConexion.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'

const HORA = 3_600_000
const empresa = { id: 'e1', slug: 'taqueria' } as Empresa
const centro = { id: 's1', name: 'Centro' } as Sucursal
const rol = {
  user_id: 'u1',
  email: 'ana@taqueria.mx',
  role: 'cajero',
  company_id: 'e1',
  full_name: 'Ana Ruiz',
}

beforeEach(() => localStorage.clear())

describe('what a permit allows', () => {
  const evaluar = (userId: string, ahora: number) =>
    evaluarPermiso(leerPermisoSinConexion(), userId, ahora).tipo

  test('its own user works for 18 hours from the last role check', () => {
    guardarPermisoSinConexion(rol, 0)
    expect(evaluar('u1', HORA)).toBe('ninguno') // the restaurant was never loaded
    actualizarEmpresaEnPermiso(empresa)
    expect(evaluar('u1', 18 * HORA - 1)).toBe('vigente')
    expect(evaluar('u1', 18 * HORA)).toBe('vencido')
    expect(evaluar('u2', HORA)).toBe('ninguno')

    guardarPermisoSinConexion({ ...rol, full_name: null }, 10 * HORA)
    expect(evaluar('u1', 27 * HORA)).toBe('vigente')
    expect(leerPermisoSinConexion()?.perfil.full_name).toBe('Ana Ruiz')
  })

  test('a restaurant that changes takes its record, address and branches with it', () => {
    guardarPermisoSinConexion(rol)
    actualizarEmpresaEnPermiso(empresa, 'taqueria.mx')
    guardarSucursalesEnPermiso('u1', 'e1', [centro], 's1')
    expect(leerPermisoSinConexion()).toMatchObject({
      host: 'taqueria.mx',
      branches: [centro],
      sucursal_actual: 's1',
    })

    guardarPermisoSinConexion({ ...rol, company_id: 'e2' })
    expect(leerPermisoSinConexion()).toMatchObject({
      company: null,
      host: null,
      branches: null,
      sucursal_actual: null,
    })
  })
})

test('updates of another restaurant or person leave the permit alone', () => {
  guardarPermisoSinConexion(rol)
  actualizarEmpresaEnPermiso({ ...empresa, id: 'e2' })
  guardarSucursalesEnPermiso('u2', 'e1', [centro])
  expect(leerPermisoSinConexion()).toMatchObject({ company: null, branches: null })
})

test.each([
  ['no text', null],
  ['no JSON', '{'],
  ['nothing', 'null'],
  ['another version', '{"v":2,"user_id":"u1","company_id":"e1","role":"admin","vence_en":9}'],
  ['no role', '{"v":1,"user_id":"u1","company_id":"e1","vence_en":9}'],
])('a stored permit with %s is none', (_caso, texto) => {
  expect(interpretarPermiso(texto)).toBeNull()
})

test("a stored permit never lends another restaurant's record", () => {
  const texto = JSON.stringify({ v: 1, ...rol, vence_en: 9, company: { id: 'e2' } })
  expect(interpretarPermiso(texto)?.company).toBeNull()
})
