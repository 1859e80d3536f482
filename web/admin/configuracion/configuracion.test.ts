/*
 * Checks the pure functions behind the settings page: which tab an address leads to, what the
 * summaries say about a branch, which hours may be saved, and how the club's rules read as an
 * example. Nothing is rendered or fetched. The summary tests start from one open branch, `estado`,
 * and change only what each case is about.
 */
import { expect, test } from 'vitest'
import { ejemploDeReglas, type ReglasGuardadas, sonOtrasReglas } from '@/admin/club/ReglasGuardadas.ts'
import { pestanaPedida, pestanasVisibles, rutaEnSitio } from '@/admin/configuracion/pestanas.ts'
import {
  cifrasDeConfiguracion,
  type EstadoDeConfiguracion,
  resumenDePestana,
} from '@/admin/configuracion/resumenes.ts'
import { esMismoHorario, faltaEnHorario } from '@/admin/horario/faltaEnHorario.ts'

test('old links lead to where a setting stands now', () => {
  expect(rutaEnSitio(new URLSearchParams('tab=contenido&x=1'))).toBe('/pos/sitio-web?tab=textos&x=1')
  // A tab that stayed here gives null, so nobody is sent away.
  expect(rutaEnSitio(new URLSearchParams('tab=caja'))).toBeNull()
  const deAdmin = pestanasVisibles('admin')
  // `canales` is an earlier name and is turned into `pedidos` before the search.
  expect(pestanaPedida('canales', deAdmin).elegida?.id).toBe('pedidos')
  expect(pestanaPedida('cocina', deAdmin)).toMatchObject({
    elegida: undefined,
    aviso: { enlace: { etiqueta: 'Ir a Áreas' } },
  })
  // The tab exists, but `caja` is for `admin` alone, so this role finds nothing.
  expect(pestanaPedida('caja', pestanasVisibles('co_admin')).elegida).toBeUndefined()
})

/**
 * An open branch with both channels on and nothing in the way. The club is undefined on purpose:
 * its figure has to cope with not being known.
 */
const estado: EstadoDeConfiguracion = {
  ajustes: {
    id: 'a',
    web_enabled: true,
    delivery_enabled: true,
    pickup_enabled: true,
    delivery_fee: 35,
    delivery_min_order: 150,
    envio_gratis: false,
    web_open_time: '13:00',
    web_close_time: '22:00',
    web_schedule_days: ['lunes'],
  },
  cierreHoy: null,
  diaDeHoy: 'lunes',
  estorbos: [],
  clubActivo: undefined,
  nombreClub: 'Club',
}

// Each row gives a name, the changes to `estado`, the figure's value and tone, and the line of the
// `horario` tab. While the closure is unknown the tone stays `success`, since only a known closure
// or a weekday without service turns it red.
test.each([
  ['open', {}, '13:00–22:00', 'success', 'Hoy 13:00–22:00'],
  ['not known yet', { cierreHoy: undefined }, '…', 'success', 'Hoy …'],
  ['not a weekday of theirs', { diaDeHoy: 'martes' }, 'Hoy no abre', 'destructive', 'Hoy no abre'],
  ['closed', { cierreHoy: 'Inventario' }, 'Cerrado hoy', 'destructive', 'Cerrado hoy · Inventario'],
])('today in a branch: %s', (_, cambios, valor, tono, resumen) => {
  const actual = { ...estado, ...cambios }
  expect(cifrasDeConfiguracion(actual)[0]).toMatchObject({ valor, tono })
  expect(resumenDePestana('horario', actual)).toBe(resumen)
})

test('the channels in a line, whatever stands below a switch that is off', () => {
  // Changes only the settings; `estorbos` and the closure stay as in `estado`.
  const con = (cambios: object) => ({ ...estado, ajustes: { ...estado.ajustes, ...cambios } })
  expect(resumenDePestana('pedidos', estado)).toBe('Domicilio $35 · Recoger')
  expect(resumenDePestana('pedidos', con({ delivery_enabled: false, pickup_enabled: false }))).toBe(
    'Sin domicilio',
  )
  const apagada = con({ web_enabled: false })
  expect(resumenDePestana('pedidos', apagada)).toBe('Apagados')
  // Index 2 is delivery. Its value follows the site's switch, while the note with the minimum
  // follows delivery's own switch, which is still on.
  expect(cifrasDeConfiguracion(apagada)[2]).toMatchObject({ valor: 'No', nota: 'Mínimo $150' })
  // The site refuses every order, while the switch is on.
  const sinCaja = { ...estado, estorbos: ['sin_caja'] as const }
  expect(cifrasDeConfiguracion(sinCaja)[1]).toMatchObject({ valor: 'En pausa', tono: 'destructive' })
  expect(resumenDePestana('pedidos', sinCaja)).toMatch('En pausa')
  // With pickup off, delivery is the only channel left, and without a zone it cannot work either.
  const sinZona = { ...con({ pickup_enabled: false }), estorbos: ['sin_zona'] as const }
  expect(cifrasDeConfiguracion(sinZona)[1]).toMatchObject({ nota: 'Falta la zona de reparto' })
  expect(cifrasDeConfiguracion(apagada)[3]).toEqual({ etiqueta: 'Club', valor: '…' })
})

test('hours that no customer could order in are not saved', () => {
  const horario = { abre: '13:00', cierra: '22:00', dias: ['lunes', 'viernes'] }
  expect(faltaEnHorario(horario)).toBeNull()
  expect(faltaEnHorario({ ...horario, cierra: '' })).toBe('Escribe la hora de apertura y de cierre')
  expect(faltaEnHorario({ ...horario, cierra: '13:00' })).toBe(
    'El último pedido no puede ser a la hora de apertura',
  )
  // A taquería takes orders past midnight.
  expect(faltaEnHorario({ ...horario, cierra: '02:00' })).toBeNull()
  expect(faltaEnHorario({ ...horario, dias: [] })).toBe('Elige al menos un día')
  // The order in which days were ticked is no change.
  expect(esMismoHorario(horario, { ...horario, dias: ['viernes', 'lunes'] })).toBe(true)
})

test('the club’s example follows the rules as they are typed', () => {
  const reglas = {
    activo: true,
    pct_base: 5,
    pct_dias: 10,
    pct_oro: 7,
    dias_dobles: [3, 4],
  } as ReglasGuardadas
  const texto = (otras: Partial<ReglasGuardadas>) => {
    const { antes, gana, despues } = ejemploDeReglas({ ...reglas, ...otras })
    return antes + gana + despues
  }
  expect(texto({})).toBe(
    'Ejemplo: una compra de $300 sin promoción gana $15 ($30 si es miércoles). Un cliente Oro gana $21.',
  )
  // 3.5 % of 300 is 10.50, which is written as $11; without double days the parenthesis is gone.
  expect(texto({ pct_base: 3.5, dias_dobles: [] })).toContain('gana $11. Un cliente')
  // The club's switch alone is no other set of rules, but one double day fewer is.
  expect(sonOtrasReglas({ ...reglas, activo: false }, reglas)).toBe(false)
  expect(sonOtrasReglas({ ...reglas, dias_dobles: [3] }, reglas)).toBe(true)
})
