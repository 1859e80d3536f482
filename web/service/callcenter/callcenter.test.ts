/*
 * Checks the rules of a phone order on plain data, without rendering and without a backend. Calls
 * start from `nuevaLlamada` and go through the same functions that change the caller, the phone
 * number or the lines. Where an order goes is then read from `destinoDeLlamada`, whose result also
 * feeds the request that is sent. The last test covers which dishes a branch offers and how a
 * search orders them.
 */
import { describe, expect, test } from 'vitest'
import { buscarPlatillo, menuDeLlamada } from '@/service/callcenter/buscarPlatillo.ts'
import { destinoDeLlamada, type SucursalDeReparto } from '@/service/callcenter/destinoDeLlamada.ts'
import { agregarLineaLlamada, cambiarCantidad, type LineaLlamada } from '@/service/callcenter/LineaLlamada.ts'
import {
  cambiarQuienLlama,
  cambiarTelefono,
  type Llamada,
  nuevaLlamada,
} from '@/service/callcenter/Llamada.ts'
import { solicitudDeLlamada } from '@/service/callcenter/solicitudDeLlamada.ts'
import type { CategoriaPublica } from '@/site/menu/MenuPublico.ts'

const ana = { id: 'ana', name: 'Ana', phone: '5512345678', email: null }
const torta = { id: 'torta', name: 'Torta', price: 90 }
const pierna = { id: 'pierna', name: 'Pierna', price: 120 }

test('the same dish made the same way joins its line; another note or protein stands alone', () => {
  // The defaults describe the plain case, so each call below names only what makes its dish
  // different.
  const pedir = (lineas: readonly LineaLlamada[], cantidad: number, nota = '', proteina = pierna) =>
    agregarLineaLlamada(lineas, { producto: torta, cantidad, nota, proteina })
  // A note of two spaces counts as no note, so 1 and 2 join into one line of 3. The price is the
  // protein's 120, not the torta's 90.
  let lineas = pedir(pedir([], 1), 2, '  ')
  expect(lineas).toMatchObject([{ name: 'Torta (Pierna)', price: 120, quantity: 3, protein_id: 'pierna' }])
  expect(lineas[0]).not.toHaveProperty('notes')
  // The second protein differs from `pierna` in its id alone; the same name and price are not
  // enough to join the lines.
  lineas = pedir(pedir(lineas, 1, ' sin chile '), 1, '', { ...pierna, id: 'pavo' })
  expect(lineas.map(({ quantity, notes }) => [quantity, notes])).toEqual([
    [3, undefined],
    [1, 'sin chile'],
    [1, undefined],
  ])
  // The middle line has a quantity of 1, so one step down removes it instead of leaving it at 0.
  expect(cambiarCantidad(lineas, lineas[1]?.lineId ?? '', -1)).toHaveLength(2)
})

describe('the branch of a delivery', () => {
  /** Zones are squares around a point. */
  const sucursal = (id: string, lat: number, lado: number, conLugar = true): SucursalDeReparto => ({
    id,
    name: id,
    envio: 0,
    horario: () => ({ open: true, label: '' }),
    delivery_zone: [
      { lat: lat - lado, lng: -lado },
      { lat: lat - lado, lng: lado },
      { lat: lat + lado, lng: lado },
      { lat: lat + lado, lng: -lado },
    ],
    lat: conLugar ? lat : null,
    lng: conLugar ? 0 : null,
  })
  // Seen from the point 0, 0, the zones reach over latitudes -2 to 8, -4 to 6 and 49 to 51, so the
  // first two cover it. The farther one is listed first, so that the expected order can only come
  // from sorting.
  const sucursales = [sucursal('lejana', 3, 5), sucursal('cercana', 1, 5), sucursal('otra', 50, 1)]
  // `punto.dir` must equal the trimmed address, or the point is taken as belonging to another
  // address and ignored.
  const enCalle = (mas: Partial<Llamada> = {}): Llamada => ({
    ...nuevaLlamada(),
    direccionNueva: ' Calle 5 ',
    punto: { dir: 'Calle 5', lat: 0, lng: 0 },
    ...mas,
  })
  // Reduces branches to their ids, since whole branches with zones and functions would make the
  // expectations unreadable.
  const ver = (llamada: Llamada, entre = sucursales) => {
    const { cubren, sucursal: elegida, ...destino } = destinoDeLlamada(llamada, entre)
    return { ...destino, cubren: cubren.map(({ id }) => id), sucursal: elegida?.id ?? null }
  }

  test('is the nearest that delivers there, or another that does', () => {
    expect(ver(enCalle())).toMatchObject({ cubren: ['cercana', 'lejana'], sucursal: 'cercana' })
    expect(ver(enCalle({ sucursal: 'lejana' })).sucursal).toBe('lejana')
    // A chosen branch that does not cover the point gives way to the first that does.
    expect(ver(enCalle({ sucursal: 'otra' })).sucursal).toBe('cercana')
    // The lower turn goes first and distance decides only within the same turn: `lejana` with 0
    // precedes `cercana` with 2, though it lies farther away.
    const noReparte = sucursales.map((una) => ({ ...una, turno: una.id === 'cercana' ? 2 : 0 }))
    expect(ver(enCalle(), noReparte)).toMatchObject({ cubren: ['lejana', 'cercana'], sucursal: 'lejana' })
    // `nueva` covers the point but has no coordinates, so it holds the second place while the two
    // others are sorted by distance around it.
    const sinLugar = [sucursal('lejana', 3, 5), sucursal('nueva', 1, 5, false), sucursal('cercana', 1, 5)]
    expect(ver(enCalle(), sinLugar).cubren).toEqual(['cercana', 'nueva', 'lejana'])
  })

  test('is chosen by hand where the map knows nothing of this very address', () => {
    // The point still belongs to "Calle 5", so for "Calle 55" there is none, and the chosen branch
    // stands although no zone confirms it.
    const movida = enCalle({ direccionNueva: 'Calle 55', sucursal: 'otra' })
    expect(ver(movida)).toMatchObject({ punto: null, cubren: [], aMano: false })
    expect(ver({ ...movida, sucursalManual: 'otra' })).toMatchObject({ sucursal: 'otra', aMano: true })
    // With a known point the zones decide, so the same manual choice no longer counts.
    expect(ver(enCalle({ sucursal: 'otra', sucursalManual: 'otra' })).aMano).toBe(false)
  })

  test('follows the saved address', () => {
    const puerta = { cross_streets: null, notes: 'Portón negro' }
    // The longitude of 0 is a real coordinate; only null means that the map lacks the place.
    // Latitude 50 lies in the zone of `otra`, which shows that the saved address wins over the
    // typed one and its point.
    const casa = { id: 'casa', address: 'Casa 1', latitude: 50, longitude: 0, is_default: true, ...puerta }
    const sinMapa = { ...casa, id: 'trabajo', address: 'Trabajo 2', latitude: null }
    const direcciones = [casa, sinMapa]
    const deAna = enCalle({ quien: { tipo: 'cliente', cliente: ana, direcciones }, direccionId: 'casa' })
    expect(ver(deAna)).toMatchObject({ direccion: 'Casa 1', sucursal: 'otra' })
    expect(solicitudDeLlamada(deAna, ana, destinoDeLlamada(deAna, sucursales), 50).customer_address).toBe(
      'Casa 1 · Portón negro',
    )
    expect(ver({ ...deAna, direccionId: 'trabajo' })).toMatchObject({ direccion: 'Trabajo 2', punto: null })
  })

  test('and the address itself are asked for anew when somebody else calls', () => {
    const deAna = enCalle({
      direccionId: 'casa',
      sucursal: 'otra',
      sucursalManual: 'otra',
      noUbicada: 'Calle 5',
    })
    const deOtro = cambiarQuienLlama(deAna, { tipo: 'noEncontrado' })
    expect(ver(deOtro)).toMatchObject({
      direccion: '',
      punto: null,
      cubren: [],
      sucursal: null,
      aMano: false,
    })
    // Read from the call itself, because the destination does not carry these fields.
    expect(deOtro).toMatchObject({ direccionId: null, direccionNueva: '', noUbicada: '' })
  })

  test('what is picked up is sent without address, whatever was typed before', () => {
    // Address and point are still in the call here; choosing pickup is what keeps them out of the
    // request, along with the manual mark.
    const recoge = enCalle({ tipo: 'pickup', sucursal: 'otra', sucursalManual: 'otra' })
    const solicitud = solicitudDeLlamada(recoge, ana, destinoDeLlamada(recoge, sucursales), 50)
    expect(solicitud).toMatchObject({
      branch: 'otra',
      customer_address: null,
      lat: null,
      lng: null,
      sucursal_manual: false,
      order_number: expect.stringMatching(/^CC-[0-9a-f]{8}-[0-9a-f]{3}$/),
    })
  })
})

test('a customer stays as long as the number is theirs', () => {
  const encontrada = { tipo: 'cliente', cliente: ana, direcciones: [] } as const
  // The number has to be set first, since a customer found is accepted only if the call's number
  // is theirs.
  const conAna = cambiarQuienLlama({ ...nuevaLlamada(), telefono: '55 1234 5678' }, encontrada)
  // Prefixes and spaces do not make it another number, and `toBe` demands the very same object, so
  // nothing is looked up anew.
  expect(cambiarTelefono(conAna, '52 1 55 1234 5678').quien).toBe(encontrada)
  for (const telefono of ['', '5512345679']) {
    const otro = cambiarTelefono(conAna, telefono)
    expect(otro.quien.tipo).toBe('porBuscar')
    // An answer that comes late is about the number before.
    expect(cambiarQuienLlama(otro, encontrada).quien.tipo).toBe('porBuscar')
  }
})

test('the agent finds by name what this branch sells', () => {
  // Carries only the fields that filter and search read, which is why the menu below needs the
  // cast.
  const platillo = (name: string, mas = {}) => ({ name, se_arma: false, no_disponible_en: [], ...mas })
  const carta = [
    { products: [platillo('Sopa de la casa'), platillo('Charola', { se_arma: true })] },
    { products: [platillo('Café'), platillo('Caldo', { no_disponible_en: ['norte'] })] },
  ] as unknown as CategoriaPublica[]
  // For `norte`, "Charola" drops out because the buyer puts it together, and "Caldo" because it is
  // not available there.
  const menu = menuDeLlamada(carta, 'norte')
  const buscar = (texto: string) => buscarPlatillo(menu, texto).map(({ name }) => name)
  // "Café" begins with the text and so overtakes "Sopa de la casa", which merely contains it.
  // "Caldo" would match as well, had the branch not been filtered first.
  expect(buscar('ca')).toEqual(['Café', 'Sopa de la casa'])
  // The words may come in any order and be unfinished, as long as each occurs in the name.
  expect(buscar('casa sop')).toEqual(['Sopa de la casa'])
})
