/*
 * Checks the plain functions behind delivery and pickup on literal data: zones, the rules for a
 * phone order, the list of branches and the change to a branch that offers what is wanted. No page
 * is rendered and no request is sent.
 */
import { expect, test } from 'vitest'
import { opcionesSucursal, textoDistancia } from '@/ordering/entrega/opcionesSucursal.ts'
import { sucursalQueOfrece } from '@/ordering/entrega/sucursalQueOfrece.ts'
import { validarDestinoCallCenter } from '@/ordering/entrega/validarDestinoCallCenter.ts'
import { poligonoZona, puntoEnPoligono } from '@/ordering/entrega/zonaDeReparto.ts'

// Numeric text such as '0' is accepted as a coordinate, while the corner with 'x' and the null are
// dropped without spoiling the zone.
test('a point lies in a zone with a bay only where there is land', () => {
  // Like a U that is open to the north.
  const zona = poligonoZona([
    { lat: '0', lng: '0' },
    { lat: 0, lng: 9 },
    { lat: 9, lng: 9 },
    { lat: 9, lng: 6 },
    { lat: 3, lng: 6 },
    { lat: 3, lng: 3 },
    { lat: 9, lng: 3 },
    { lat: 9, lng: 0 },
    { lat: 'x', lng: 0 },
    null,
  ])
  // Latitude comes first. The bay spans latitudes 3 to 9 and longitudes 3 to 6, so (1, 4) lies in
  // the base and (6, 1) and (6, 8) in the arms, but (6, 4) in the gap, although it is within the
  // outer bounds.
  const dentro = (lat: number, lng: number) => puntoEnPoligono({ lat, lng }, zona)
  expect([dentro(1, 4), dentro(6, 1), dentro(6, 8)]).toEqual([true, true, true])
  expect([dentro(6, 4), dentro(6, -1), dentro(10, 1)]).toEqual([false, false, false])
  // Two usable corners are left here, which enclose no area.
  expect(poligonoZona([{ lat: 0, lng: 0 }, { lat: 1, lng: 1 }, { lat: 'x' }])).toBeNull()
  expect(puntoEnPoligono({ lat: 0, lng: 0 }, null)).toBe(false)
})

/**
 * A delivery that passes as it stands; each row below names only what differs from it.
 */
const destino = {
  tipo: 'delivery',
  direccion: 'Calle 5',
  hayPunto: true,
  sucursalesQueCubren: 1,
  sucursalManual: null,
  sucursal: 'centro',
} as const

// A boolean result is `manual` of an order that passes, a text is the error. Without a point the
// order fails, but a branch chosen by hand lets it through with `manual` true. A pickup needs
// neither address nor point, only a branch.
test.each([
  [{}, false],
  [{ sucursal: null }, 'Selecciona la sucursal'],
  [{ direccion: '  ' }, 'Indica la dirección de entrega'],
  [{ sucursalesQueCubren: 0 }, 'Sin cobertura a domicilio. Ofrece recoger en sucursal.'],
  [{ hayPunto: false }, 'No se pudo ubicar la dirección: valídala o elige a mano la sucursal que entrega.'],
  [{ hayPunto: false, sucursalManual: 'centro' }, true],
  [{ tipo: 'pickup', direccion: '', hayPunto: false }, false],
  [{ tipo: 'pickup', sucursal: null }, 'Selecciona la sucursal'],
] as const)('a phone order with %j: %s', (cambios, resultado) => {
  const validacion = validarDestinoCallCenter({ ...destino, ...cambios })
  expect(validacion.ok ? validacion.manual : validacion.error).toBe(resultado)
})

/**
 * The cast to `never` lets these partial objects stand in for the full branch type.
 */
const sucursal = (id: string, mas = {}) =>
  ({ id, name: id, address: 'Calle 5', pagina: null, lat: null, lng: null, ajustes: null, ...mas }) as never
test('branches to pick up at come by distance, those without a place last', () => {
  // All places share one longitude, so the latitude alone makes the distance: 0.003 degrees is
  // about 334 m and 0.1 degrees about 11.1 km. The branch without pickup must drop out.
  const opciones = opcionesSucursal(
    [
      sucursal('sin lugar', { pagina: { direccion: ' Juárez 3 ' } }),
      sucursal('lejos', { lat: 19.5, lng: -99.1 }),
      sucursal('cerca', { lat: 19.403, lng: -99.1 }),
      sucursal('solo a domicilio', { ajustes: { pickup_enabled: false } }),
    ],
    { lat: 19.4, lng: -99.1 },
    () => ({ open: true, label: 'Horario: 09:00–18:00' }),
  )
  expect(opciones.map(({ id, km }) => [id, km && textoDistancia(km)])).toEqual([
    ['cerca', '334 m'],
    ['lejos', '11.1 km'],
    ['sin lugar', null],
  ])
  // The address of the page wins over 'Calle 5' and is trimmed, and the leading "Horario: " is cut
  // from the label.
  expect(opciones[2]).toMatchObject({ direccion: 'Juárez 3', horario: '09:00–18:00' })
  // Exactly 1 is already written in kilometres; metres are for less than that.
  expect(textoDistancia(1)).toBe('1.0 km')
})

test('where one branch only delivers, the order can be picked up at the next', () => {
  const reparte = { ajustes: { pickup_enabled: false, delivery_enabled: true } }
  const entrega = { ajustes: { pickup_enabled: true, delivery_enabled: false } }
  const sinSaber = { ajustes: null }
  expect(sucursalQueOfrece('pickup', reparte, [reparte, entrega])).toBe(entrega)
  expect(sucursalQueOfrece('delivery', entrega, [reparte, entrega])).toBe(reparte)
  // Unknown settings count as offering, so the current branch is kept although another one offers
  // pickup too.
  expect(sucursalQueOfrece('pickup', sinSaber, [entrega, sinSaber])).toBe(sinSaber)
  // Where no branch offers what is wanted, the current one is returned rather than nothing.
  expect(sucursalQueOfrece('delivery', entrega, [entrega])).toBe(entrega)
  // Nobody has chosen the first one, which is closed today.
  const [cerrada, otra] = [{ ajustes: null }, { ajustes: null }]
  // `toBe` compares identity, which tells these two equal-looking objects apart. The last argument
  // accepts only `otra`, so the order moves there.
  expect(sucursalQueOfrece('pickup', cerrada, [cerrada, otra], (una) => una === otra)).toBe(otra)
  // When the condition rejects them all, the given branch stays, not the first of the list.
  expect(sucursalQueOfrece('pickup', otra, [cerrada, otra], () => false)).toBe(otra)
})
