import { expect, test } from 'vitest'
import { jsonLdRestaurante } from '@/site/seo/jsonLdRestaurante.ts'
import { seoSucursal, textoDeEntrega } from '@/site/sucursales/paginaDeSucursal.ts'
import { paginaSucursal } from '@/site/sucursales/SucursalPublica.ts'

const FILA = {
  slug: 'centro',
  name: 'Centro',
  phone: null,
  whatsapp: '+52 1 55 0187 4410',
  address: null,
  lat: null,
  lng: null,
}
const EMPRESA = { name: 'Comal', city: 'Puebla' }

test('a page that nobody wrote is made of what else is known of the branch', () => {
  const pagina = paginaSucursal({ ...FILA, pagina: {} }, EMPRESA)
  expect(pagina).toMatchObject({
    estadoSlug: 'mx',
    nombre: 'Comal — Centro',
    zona: 'Centro',
    direccion: 'Puebla',
    telefono: '550 187 44 10',
    whatsapp: '5215501874410',
    mapsQuery: 'Comal, Puebla',
    servicios: ['Consumo en sucursal', 'Para llevar', 'Servicio a domicilio'],
    descripcion: 'Visítanos en Centro: ven, llévatelo o pídelo a domicilio.',
  })
  expect(seoSucursal(pagina)).toEqual({
    title: 'Comal — Centro',
    description: 'Comal — Centro en Centro. A domicilio o para recoger.',
  })
  const sinNada = paginaSucursal({ ...FILA, whatsapp: '123', address: 'Calle 5', pagina: null }, {})
  expect([sinNada.nombre, sinNada.direccion, sinNada.telefono]).toEqual(['Centro', 'Calle 5', ''])
})

test.each<[string, object, object, string[]]>([
  // Nobody has said that it lies in the restaurant's own city.
  ['of another city', { address: 'Vallarta 9, Guadalajara' }, {}, ['', 'Vallarta 9, Guadalajara', '20,-103']],
  [
    'of parts',
    { address: 'Vallarta 9, Guadalajara' },
    { calle: 'Vallarta 9' },
    ['', 'Vallarta 9, Guadalajara', '20,-103'],
  ],
  [
    'of the restaurant',
    { address: 'Juárez 3' },
    {},
    ['Puebla', 'Juárez 3, Puebla', 'Comal, Juárez 3, Puebla'],
  ],
  [
    'with its city',
    { address: 'Reforma 1, puebla' },
    {},
    ['Puebla', 'Reforma 1, puebla', 'Comal, Reforma 1, puebla'],
  ],
  [
    'of the page',
    { address: 'x' },
    { calle: 'Sol 1', ciudad: 'Mérida' },
    ['Mérida', 'Sol 1, Mérida', 'Comal, Sol 1, Mérida'],
  ],
])('guests are sent to the branch: an address %s', (_, fila, pagina, esperado) => {
  const { ciudad, direccion, mapsQuery } = paginaSucursal(
    { ...FILA, lat: 20, lng: -103, ...fila, pagina },
    { ...EMPRESA, address: 'Juárez 3' },
  )
  expect([ciudad, direccion, mapsQuery]).toEqual(esperado)
  const unica = paginaSucursal(
    { ...FILA, address: 'Sol 1', pagina: {} },
    { ...EMPRESA, address: 'x', unica: true },
  )
  expect(unica.direccion).toBe('Sol 1, Puebla')
})

test('search engines are told only what is known', () => {
  const escrita = {
    estado: 'Nuevo León',
    calle: 'Juárez 3',
    abre: '09:00',
    cierra: '18:00',
    imagen: '/f.jpg',
  }
  const leer = (pagina: object, lat: number | null) => {
    const sucursal = paginaSucursal({ ...FILA, lat, lng: -99, pagina }, EMPRESA)
    return JSON.parse(JSON.stringify(jsonLdRestaurante(sucursal, 'https://comal.test/', { name: 'Comal' })))
  }
  expect(leer(escrita, 19)).toMatchObject({
    '@id': 'https://comal.test/sucursales/nuevo-leon/centro#restaurant',
    telephone: '+5215501874410',
    image: 'https://comal.test/f.jpg',
    address: { streetAddress: 'Juárez 3', postalCode: '' },
    geo: { latitude: 19, longitude: -99 },
    openingHoursSpecification: [{ opens: '09:00', closes: '18:00' }],
  })
  const conTelefono = paginaSucursal({ ...FILA, phone: '222 018 7441', pagina: {} }, EMPRESA)
  expect(conTelefono.telefono).toBe('222 018 74 41')
  expect(jsonLdRestaurante(conTelefono, '', { country: 'MX' }).telephone).toBe('+522220187441')
  const vacia = leer({}, null)
  for (const campo of ['servesCuisine', 'image', 'geo', 'openingHoursSpecification']) {
    expect(vacia).not.toHaveProperty(campo)
  }
})

test.each([
  [['Centro'], 'Entregamos a domicilio en Centro, además de zonas cercanas de Puebla.'],
  [
    ['Centro', 'La Paz', 'Analco'],
    'Entregamos a domicilio en Centro, La Paz y Analco, además de zonas cercanas de Puebla.',
  ],
  [
    [],
    'Entregamos a domicilio en zonas cercanas de Puebla. Escribe tu dirección al pedir y te decimos si llegamos.',
  ],
])('with the neighbourhoods %j a branch says where it delivers', (colonias, texto) => {
  expect(textoDeEntrega({ colonias, ciudad: 'Puebla' })).toBe(texto)
})
