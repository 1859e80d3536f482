// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { notaDePlatillo } from '@/core/pedidos/notaDePlatillo.ts'
import type { CabezaDeComanda } from '@/kitchen/comandas/ComandaPantalla.ts'
import { Alarma } from '@/kitchen/pantalla/Alarma.ts'
import { agruparRollos } from '@/kitchen/pantalla/agruparRollos.ts'
import { estadoTiempo, UMBRALES_POR_OMISION, umbralesDe } from '@/kitchen/pantalla/estadoTiempo.ts'
import { textoDeNueva } from '@/kitchen/pantalla/textosDeAviso.ts'
import { tituloComanda } from '@/kitchen/pantalla/tituloComanda.ts'

// The default thresholds of 10 and 15 minutes fall at 600 and 900 seconds. Each is tried one
// second before and exactly on it, because the threshold itself already counts as reached.
test.each([
  [0, 'ok'],
  [599, 'ok'],
  [600, 'aviso'],
  [899, 'aviso'],
  [900, 'tarde'],
])('after %d seconds a round is %s', (segundos, estado) => {
  expect(estadoTiempo(segundos, UMBRALES_POR_OMISION)).toBe(estado)
})

test('thresholds that make no sense are not taken', () => {
  expect(umbralesDe({ minutos_amarillo: 5, minutos_rojo: 9 })).toEqual({ amarillo: 5, rojo: 9 })
  // Red missing, zero, or equal to yellow: it must be strictly greater, so 5 and 5 give null as
  // well.
  for (const minutos_rojo of [null, 0, 5])
    expect(umbralesDe({ minutos_amarillo: 5, minutos_rojo })).toBeNull()
  expect(umbralesDe(null)).toBeNull()
})

// What the name already says in brackets is dropped only where it fills a whole part of the note:
// "Pollo bien cocido" stays entire.
test.each([
  ['Taco (Pollo)', 'Pollo', null],
  ['Taco (Pollo)', 'Pollo · alergia a la nuez', 'alergia a la nuez'],
  ['Taco (Pollo)', 'Pollo bien cocido', 'Pollo bien cocido'],
  ['Té (GRATIS - 3x2)', 'Promoción: 3x2 | sin hielo', 'sin hielo'],
  ['Charola', 'Horneados: A, B · Naturales: C', 'Horneados: A, B · Naturales: C'],
])('of %s, noted "%s", the kitchen reads %s', (nombre, notas, leida) => {
  expect(notaDePlatillo(nombre, notas)).toBe(leida)
})

test('a card and its message say whose round it is', () => {
  const comanda = {
    order_type: 'dine_in',
    is_takeaway: false,
    table_number: 4,
    source: 'local',
    order_number: '20',
  }
  const decir = (mas: Partial<CabezaDeComanda>) => {
    // The stray spaces in the name are deliberate input: a card for takeaway must still read just
    // "Ana", while a table's card shows no name.
    const suya = { ...comanda, customer_name: ' Ana  María Ruiz', ...mas } as CabezaDeComanda
    // `Object.values` follows the order in which `tituloComanda` writes its properties, so each
    // expected list reads title, number, detail and then the message.
    return [...Object.values(tituloComanda(suya)), textoDeNueva(suya)]
  }
  expect(decir({ ronda: 1 })).toEqual(['MESA 4', null, null, 'Mesa 4'])
  expect(decir({ ronda: 2 })).toEqual(['MESA 4', null, 'Ronda 2', 'Mesa 4 · ronda 2'])
  expect(decir({ is_takeaway: true })).toEqual(['PARA LLEVAR', '#20', 'Ana', 'Para llevar #20'])
  expect(decir({ order_type: 'delivery', customer_name: null })).toEqual([
    'DOMICILIO',
    '#20',
    null,
    'Domicilio #20',
  ])
})

test('what a dish is put together from is counted, and the rest of its note follows', () => {
  const grupo = (nombre: string, ...rollos: [string, number][]) => ({
    nombre,
    rollos: rollos.map(([nombre, cantidad]) => ({ nombre, cantidad })),
  })
  // The doubled separator yields an empty part, which is dropped without ending the groups. "sin
  // salsa" does end them, so "Naturales: D" after it stays text.
  expect(agruparRollos('Horneados: A, B, A · Empanizados: C ·  · sin salsa · Naturales: D')).toEqual({
    grupos: [grupo('Horneados', ['A', 2], ['B', 1]), grupo('Empanizados', ['C', 1])],
    extras: ['sin salsa', 'Naturales: D'],
  })
  // An unknown label in first place leaves no groups at all, even with a known one behind it.
  expect(agruparRollos('Salsa: verde · Horneados: A').grupos).toEqual([])
})

describe('the alarm', () => {
  const sonido = { currentTime: 0, muted: false, play: vi.fn(async () => {}), pause: vi.fn() }
  let alarma: Alarma
  beforeEach(() => {
    vi.useFakeTimers()
    sonido.play.mockReset().mockResolvedValue(undefined)
    alarma = new Alarma(sonido as unknown as HTMLAudioElement)
  })
  afterEach(() => {
    // Silenced while the fake clock is still installed, under which it was started.
    alarma.callar()
    vi.useRealTimers()
  })

  test('rings for three minutes from its first reason on, whatever comes meanwhile', () => {
    alarma.sonar()
    vi.advanceTimersByTime(60_000)
    expect(sonido.play).toHaveBeenCalledTimes(8)
    for (let minuto = 0; minuto < 2; minuto++) {
      // Asked for again at 60 and 121 seconds. Were the three minutes counted from the latest
      // call, it would still ring at 190 seconds, where silence is expected below.
      alarma.sonar()
      vi.advanceTimersByTime(61_000)
    }
    expect(alarma.leer()).toBe('suena')
    vi.advanceTimersByTime(8_000)
    expect(alarma.leer()).toBe('callada')
    alarma.sonar()
    // Still ringing after 170 seconds shows that a call made in silence starts a full new period.
    vi.advanceTimersByTime(170_000)
    expect(alarma.leer()).toBe('suena')
    alarma.alTocarPantalla()
    expect(alarma.leer()).toBe('callada')
  })

  test('that the browser keeps silent asks for a touch, which allows the next one', async () => {
    sonido.play.mockRejectedValue(new DOMException('', 'NotAllowedError'))
    alarma.sonar()
    // Moves no time, but lets the rejected promise from `play` be handled before the state is
    // read.
    await vi.advanceTimersByTimeAsync(0)
    expect(alarma.leer()).toBe('sinPermiso')
    // The touch has to play the sound muted, and the check below wants it unmuted again
    // afterwards.
    sonido.play.mockImplementation(async () => expect(sonido.muted).toBe(true))
    alarma.alTocarPantalla()
    await vi.advanceTimersByTimeAsync(0)
    expect([alarma.leer(), sonido.muted]).toEqual(['callada', false])

    // That touch alone is taken for it, though the sound is slow to come: the next one crosses a dish off.
    sonido.play.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
    alarma.sonar()
    await vi.advanceTimersByTimeAsync(0)
    // This promise never settles, so the state can only be right if the touch changes it at once.
    // That is why nothing is awaited before the last check.
    sonido.play.mockReturnValue(new Promise(() => {}))
    alarma.alTocarPantalla()
    expect(alarma.leer()).toBe('callada')
  })
})
