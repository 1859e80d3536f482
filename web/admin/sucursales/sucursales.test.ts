// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { cambiarSucursal } from '@/admin/sucursales/cambiarSucursal.ts'
import {
  type FormularioSucursal,
  filaDeSucursal,
  llenarFormulario,
  revisarSucursal,
  slugDe,
} from '@/admin/sucursales/FormularioSucursal.ts'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { zonasParaSucursal } from '@/admin/sucursales/zonasParaSucursal.ts'
import { cambiosDe } from '@/core/backend/filas.ts'
import { coordenadaEscrita } from '@/core/mapa/coordenadas.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'

afterEach(() => void vi.unstubAllGlobals())

/**
 * Each odd value serves a test: `direccion` and `mapsQuery` are dropped on saving, `ciudad` has no
 * field in the form and must survive, and the http link would be refused if it were typed today.
 */
const centro: SucursalGuardada = {
  id: '1',
  name: 'Centro',
  slug: 'centro',
  address: null,
  phone: '55',
  whatsapp: null,
  lat: 19.4,
  lng: -99.1,
  checar_donde_sea: false,
  timezone: 'America/Mexico_City',
  is_active: true,
  delivery_zone: null,
  pagina: { nombre: 'La Prueba', ciudad: 'CDMX', direccion: 'vieja', mapsQuery: 'vieja', colonias: ['Roma'] },
  pagina_apagada: null,
  resena_url: 'http://vieja.test',
  mp_terminales: ['A1'],
}
/**
 * The second argument counts only for a new branch: this form keeps America/Mexico_City.
 */
const forma = llenarFormulario(centro, 'America/Tijuana')

test('an untouched branch is stored as it was, without what its page no longer says', () => {
  // `filaDeSucursal` does not return the first, second and fourth of these, and gives `resena_url`
  // only when it has changed.
  const { id: _, delivery_zone: __, resena_url: ___, pagina_apagada: ____, ...resto } = centro
  expect(filaDeSucursal(forma, centro)).toEqual({
    ...resto,
    pagina: { nombre: 'La Prueba', ciudad: 'CDMX', colonias: ['Roma'] },
  })
})

test('an edit leaves alone what it does not touch', () => {
  // With a page, the dropped `direccion` and `mapsQuery` would already count as a change.
  const sinPagina = { ...centro, pagina: null }
  const abierta = llenarFormulario(sinPagina, 'America/Tijuana')
  const cambios = (forma: FormularioSucursal) => cambiosDe(filaDeSucursal(forma, sinPagina), sinPagina)
  // Null columns become empty texts in the form and must come back as null, or opening and saving
  // would already be an edit.
  expect(cambios(abierta)).toEqual({})
  expect(cambios({ ...abierta, phone: '56', lat: '', lng: '' })).toEqual({
    phone: '56',
    lat: null,
    lng: null,
  })
})

test('what is typed is stored in the form that others read', () => {
  const fila = filaDeSucursal(
    {
      ...forma,
      name: ' Niños Héroes #2 ',
      slug: '',
      lat: '20,5',
      lng: '-99.1',
      mp_terminales: 'A1, B2  A1,,C3',
      p_colonias: 'Roma, , Condesa ',
      p_zona: ' ',
      resena_url: '',
    },
    centro,
  )
  // With no slug typed, it is made from the name. The decimal comma is read as a point, and the
  // second A1 and the empty entries disappear.
  expect(fila).toMatchObject({
    name: 'Niños Héroes #2',
    slug: 'ninos-heroes-2',
    lat: 20.5,
    lng: -99.1,
    mp_terminales: ['A1', 'B2', 'C3'],
    pagina: { colonias: ['Roma', 'Condesa'] },
    resena_url: null,
  })
  // A text of blanks alone is left undefined, not stored as a blank.
  expect(fila.pagina).not.toHaveProperty('zona', ' ')
  // Search engines would go on telling the old hours.
  const conHoras = { ...centro, pagina: { horario: 'De 9 a 18', abre: '09:00', cierra: '18:00' } }
  const guardar = (p_horario: string) =>
    filaDeSucursal({ ...llenarFormulario(conHoras, ''), p_horario }, conHoras).pagina
  // Unchanged hours keep `abre` and `cierra`; the changed ones below drop them, as they belonged
  // to the old text.
  expect(guardar('De 9 a 18')).toMatchObject({ abre: '09:00', cierra: '18:00' })
  expect(guardar('De 9 a 14')).toEqual({ horario: 'De 9 a 14', colonias: [] })
  expect(filaDeSucursal({ ...forma, publicar: false }, centro).pagina).toBeNull()
  // A page that was switched off waits in `pagina_apagada`. Switching it on again brings back
  // `ciudad` too, though no field shows it.
  const apagada = { ...centro, pagina: null, pagina_apagada: centro.pagina }
  const encendida = { ...llenarFormulario(apagada, ''), publicar: true }
  expect(filaDeSucursal(encendida, apagada).pagina).toMatchObject({ nombre: 'La Prueba', ciudad: 'CDMX' })
})

test('a new branch keeps the restaurant’s time, and needs a name and a safe link', () => {
  const nueva = llenarFormulario(null, 'America/Tijuana')
  expect(nueva).toMatchObject({ timezone: 'America/Tijuana', is_active: true, publicar: false })
  expect(revisarSucursal({ ...nueva, name: ' ' })).toBe('El nombre es obligatorio')
  expect(revisarSucursal({ ...nueva, name: 'Sur', resena_url: 'http://g.page/x' })).toBe(
    'La liga de reseña debe empezar con https://',
  )
  // Without `checar_cerca` a branch needs no place on the map.
  expect(revisarSucursal({ ...nueva, name: 'Sur' })).toBeNull()
  // The staff would clock in from home, while its owner reads "a unos 50 m de aquí".
  const cerca = { ...nueva, name: 'Sur', checar_cerca: true }
  expect(revisarSucursal(cerca)).toMatch('ubicación')
  expect(revisarSucursal({ ...cerca, lat: 'aquí', lng: '1' })).toMatch('latitud')
  // A pair pasted into the latitude field is enough to give the branch a place.
  expect(revisarSucursal({ ...cerca, ...coordenadaEscrita('lat', '19.432608, -99.133209') })).toBeNull()
  expect(slugDe({ ...nueva, name: 'Sucursal Centro' })).toBe('sucursal-centro')
  // The first zone given leads and is not repeated, and the second one closes the list.
  expect(zonasParaSucursal('America/Tijuana', 'America/Bogota')).toEqual([
    'America/Tijuana',
    'America/Mexico_City',
    'America/Hermosillo',
    'America/Mazatlan',
    'America/Chihuahua',
    'America/Monterrey',
    'America/Cancun',
    'America/Bogota',
  ])
})

test('a terminal is added to those that a colleague has added meanwhile', async () => {
  const escrito: unknown[] = []
  fingirBackend({
    // B2 is the colleague's terminal: `centro` was read before it existed.
    sucursales_terminales_mp: () => [{ id: '1', mp_terminales: ['A1', 'B2'] }],
    branches: ({ cuerpo }) => {
      escrito.push(cuerpo)
      return { id: '1' }
    },
    cambiar_pagina_de_sucursal: () => new Response(null, { status: 204 }),
  })
  expect(await cambiarSucursal(centro, { ...forma, mp_terminales: 'A1, C3' })).toBeNull()
  // Only the terminals reach the table. Untouched columns stay out of the body, and so does the
  // page, which has its own RPC.
  expect(escrito).toEqual([{ mp_terminales: ['A1', 'B2', 'C3'] }])
})
