import { expect, test } from 'vitest'
import { jsonLdRestaurante } from '@/site/seo/jsonLdRestaurante.ts'
import { seoSucursal, textoDeEntrega } from '@/site/sucursales/paginaDeSucursal.ts'
import { paginaSucursal } from '@/site/sucursales/SucursalPublica.ts'

const FILA = {
  slug: 'centro',
  name: 'Centro',
  whatsapp: '+52 1 55 0187 4410',
  address: 'Calle 5',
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
  const sinNada = paginaSucursal({ ...FILA, whatsapp: '123', pagina: null }, {})
  expect([sinNada.nombre, sinNada.direccion, sinNada.telefono]).toEqual(['Centro', 'Calle 5', ''])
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
