/*
 * Checks the path of a first branch from its stored rows to the form and back, without rendering
 * anything. The two rows below are the common starting point: a form is filled from them, changed,
 * and saved against a pretended backend that records what it is sent. The expected bodies show
 * which fields count as changed and which are held back.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { AjustesPedidos } from '@/admin/configuracion/AjustesPedidos.ts'
import { leerCoordenadas } from '@/core/mapa/coordenadas.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { guardarSucursal } from '@/platform/onboarding/sucursal/guardarSucursal.ts'
import {
  type FormaSucursal,
  faltantesDomicilio,
  llenarSucursal,
  type SucursalPorAbrir,
} from '@/platform/onboarding/sucursal/SucursalPorAbrir.ts'

afterEach(() => vi.unstubAllGlobals())

/**
 * A fee of 0 without envio_gratis means that nobody has named a price, so the form shows it empty;
 * with envio_gratis it shows '0'.
 */
const ajustes: AjustesPedidos = {
  id: 'ajustes',
  web_enabled: true,
  delivery_enabled: true,
  pickup_enabled: true,
  delivery_fee: 0,
  delivery_min_order: 0,
  envio_gratis: false,
  web_open_time: '13:00',
  web_close_time: '22:00',
  web_schedule_days: ['lunes', 'martes'],
}
/**
 * It has a phone but no address, so one form shows both its own data being kept and the
 * restaurant's filling a gap.
 */
const guardada: SucursalPorAbrir = {
  sucursal: {
    id: 'centro',
    name: 'Sucursal principal',
    address: null,
    phone: '4420001122',
    whatsapp: null,
    lat: null,
    lng: null,
    delivery_zone: null,
  },
  ajustes,
}

// A comma works as the decimal sign, blanks count as empty and the limits themselves are valid.
// Any error leaves both coordinates null, even if one of them was right.
test.each([
  ['', ' ', null, null, null],
  ['10,5', ' -70,25', 10.5, -70.25, null],
  ['90', '-180', 90, -180, null],
  ['90.1', '0', null, null, 'La latitud debe ser un número entre -90 y 90'],
  ['norte', '0', null, null, 'La latitud debe ser un número entre -90 y 90'],
  ['0', '181', null, null, 'La longitud debe ser un número entre -180 y 180'],
  ['20', '', null, null, 'Escribe la latitud y la longitud, o deja las dos vacías'],
])('latitude %j and longitude %j', (latitud, longitud, lat, lng, error) => {
  expect(leerCoordenadas(latitud, longitud)).toEqual({ lat, lng, error })
})

test('the form begins with what the branch has, and else with the restaurant’s own data', () => {
  const forma = llenarSucursal(guardada, { phone: '5550000000', address: ' Av. Juárez 5 ' })
  expect(forma.f).toMatchObject({ phone: '4420001122', address: 'Av. Juárez 5', whatsapp: '', lat: '' })
  expect(forma.h).toMatchObject({ abre: '13:00', dias: ['lunes', 'martes'], envio: '', minimo: '0' })
  const envio = (cambios: Partial<AjustesPedidos>) =>
    llenarSucursal({ ...guardada, ajustes: { ...ajustes, ...cambios } }, {}).h.envio
  expect([envio({ envio_gratis: true }), envio({ delivery_fee: 35.5 })]).toEqual(['0', '35.5'])
})

test('a branch delivers once it is known where it is and what that costs', () => {
  expect(faltantesDomicilio(false, '', false)).toEqual([])
  // '-5' is no valid fee and the place is unknown, so both things are missing.
  expect(faltantesDomicilio(true, '-5', false)).toHaveLength(2)
  expect(faltantesDomicilio(true, '0', true)).toEqual([])
})

/** What is written when somebody has typed this into the form. */
async function escrito(f: Partial<FormaSucursal['f']>, h: Partial<FormaSucursal['h']>, todo = false) {
  const filas: Record<string, unknown> = {}
  // Keeps the body under the given label and answers with a row, so that the write counts as
  // having reached one.
  const anotar =
    (tabla: string) =>
    ({ cuerpo }: { cuerpo: unknown }) => {
      filas[tabla] = cuerpo
      return { id: 'x' }
    }
  fingirBackend({ branches: anotar('sucursal'), business_settings: anotar('ajustes') })
  const leida = llenarSucursal(guardada, {})
  // Merged over the filled form in the same way as the component restores a draft.
  const forma = { f: { ...leida.f, ...f }, h: { ...leida.h, ...h } }
  expect(await guardarSucursal(guardada, forma, todo)).toBeNull()
  return filas
}

test('only what was changed is written, and no price that nobody has named', async () => {
  // The blank name falls back to 'Sucursal principal', which is already stored, so it is not sent.
  // Without place or fee delivery goes off, and the fee itself is left out. In '1,250' the comma
  // separates thousands.
  expect(await escrito({ name: ' ', address: 'Juárez 5' }, { minimo: '1,250' })).toEqual({
    sucursal: { address: 'Juárez 5' },
    ajustes: { delivery_enabled: false, delivery_min_order: 1250 },
  })
  // With place and fee known, delivery stays on as stored, and the fee of 0 equals the stored one,
  // so envio_gratis is what changes. In '50,5' the comma is a decimal sign.
  expect(await escrito({ lat: '20,5', lng: '-100' }, { envio: '0', minimo: '50,5' })).toEqual({
    sucursal: { lat: 20.5, lng: -100 },
    ajustes: { delivery_min_order: 50.5, envio_gratis: true },
  })
  // An earlier try may have left another name there.
  expect(await escrito({}, {}, true)).toMatchObject({ sucursal: { name: 'Sucursal principal' } })
})

test('a branch that is gone meanwhile is told, and its settings are left alone', async () => {
  // PostgREST answers with this code when a single row was asked for and none matched.
  const sinFila = { code: 'PGRST116', message: 'no rows' }
  const pedidas = fingirBackend({ branches: () => Response.json(sinFila, { status: 406 }) })
  // The restaurant's address differs from the null in the row, so there is something to write to
  // the branch.
  const forma = llenarSucursal(guardada, { address: 'Juárez 5' })
  expect(await guardarSucursal(guardada, forma, false)).toMatchObject(sinFila)
  // The settings come second and are not requested once the branch has failed.
  expect(pedidas).toEqual(['branches'])
})
