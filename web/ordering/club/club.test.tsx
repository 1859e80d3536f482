// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { ClubTarjeta } from '@/ordering/club/ClubTarjeta.tsx'
import { listaDiasDobles } from '@/ordering/club/listaDiasDobles.ts'
import { MovimientosClub } from '@/ordering/club/MovimientosClub.tsx'
import { avanceAOro } from '@/ordering/club/NivelClub.tsx'
import { condicionesDelClub, ventajasDelClub } from '@/ordering/club/textosDelClub.ts'
import { REGLAS_CLUB_POR_OMISION } from '@/ordering/club/useReglasClub.ts'
import type { FichaDelClub } from '@/site/cliente/Cliente.ts'

// A fixed token lets the calls run without a session. Vitest hoists vi.mock above the imports, so
// it takes effect although it stands below them.
vi.mock('@/core/backend/tokenDeSesion.ts', () => ({ tokenDeSesion: async () => 'de-ana' }))
// Fake timers and stubbed globals outlast the test that set them, and would reach the next one if
// they were not undone here.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// Days run from 1 for Monday to 7 for Sunday. 0 and 8 lie outside and are dropped, and a missing
// list reads like an empty one.
test.each([
  [[3, 4], 'miércoles y jueves'],
  [[5, 6, 7], 'viernes, sábados y domingos'],
  [[6], 'sábados'],
  [[0, 8], ''],
  [undefined, ''],
])('double days %j read "%s"', (dias, texto) => expect(listaDiasDobles(dias)).toBe(texto))

test('the way to Oro is filled by what was bought, and never over its end', () => {
  const avance = (umbral_oro: number, gasto_ventana: number) => avanceAOro({ umbral_oro, gasto_ventana })
  // The last case has no threshold: 100 / 0 would be Infinity, which the cap alone would turn into
  // a full bar.
  expect([avance(5000, 1250), avance(5000, 6000), avance(0, 100)]).toEqual([25, 100, 0])
})

test("the page tells the restaurant's own rules", () => {
  // The multiplier is changed to 3 so that the text is seen to follow the rules passed in.
  const { bono, oro, cumple } = ventajasDelClub({ ...REGLAS_CLUB_POR_OMISION, cumple_multiplicador: 3 })
  expect(bono).toEqual(['$50 de bienvenida', 'Al hacer tu primera compra de $200 o más como miembro.'])
  expect(oro?.[1]).toBe('Compra $5,000 en 90 días y gana 7 % siempre y 12 % los miércoles y jueves.')
  expect(cumple?.[1]).toBe('3× cashback durante la semana de tu cumpleaños.')
  expect(condicionesDelClub(REGLAS_CLUB_POR_OMISION)).toHaveLength(10)

  // A club without double days, welcome gift or expiry. The days entry must be null, the Oro text
  // must lose its part about Wednesdays and Thursdays, and the conditions must say that the
  // balance does not expire.
  const sencillas = { ...REGLAS_CLUB_POR_OMISION, dias_dobles: [], bono_bienvenida: 0, vigencia_dias: 0 }
  expect(ventajasDelClub(sencillas).dias).toBeNull()
  expect(ventajasDelClub(sencillas).bono[0]).toBe('$0 de bienvenida')
  expect(ventajasDelClub(sencillas).oro?.[1]).toBe('Compra $5,000 en 90 días y gana 7 % siempre.')
  expect(condicionesDelClub(sencillas)).toContain('Tu saldo no vence.')
  // With nothing offered for pickup or delivery, the texts may not speak of buying online or of
  // the site.
  fijarEmpresaActual({ ofrece: { recoger: [], domicilio: [] } } as unknown as Empresa)
  expect(Object.values(ventajasDelClub(sencillas)).join()).not.toMatch(/en línea|el sitio/)
  // The current company is shared by the whole module, so it is cleared for the tests that follow.
  fijarEmpresaActual(null)
})

/**
 * A member below Oro whose balance is 0 although he may use it. Tests override only the fields
 * they are about.
 */
const CLUB: FichaDelClub = {
  activo: true,
  miembro: true,
  codigo: 'CL-1',
  saldo: 0,
  puede_usar: true,
  minimo_uso: 50,
  vence_at: '2027-04-01T12:00:00Z',
  nivel: 'clasico',
  gasto_ventana: 0,
  falta_oro: 5000,
  umbral_oro: 5000,
  ventana_oro_dias: 90,
  cumple_multiplicador: 2,
  pct_hoy: 5,
  pct_base: 5,
  pct_dias: 10,
  dias_dobles: [3],
  bono_bienvenida: 0,
  bono_compra_min: 200,
  cumple: '2000-03-01',
  movimientos: [
    { created_at: '2027-01-01T12:00:00Z', tipo: 'usa', monto: -50, nota: null, order_number: '7' },
    { created_at: '2027-01-02T12:00:00Z', tipo: 'gana', monto: 0, nota: 'interna', order_number: null },
  ],
}

/**
 * The router is needed because a Link throws when it is rendered outside one.
 */
const mostrar = (club: Partial<FichaDelClub>, onCambio = async () => {}) =>
  render(
    <ContextoEmpresa value={{ company: null, branding: {} } as ValorEmpresa}>
      <MemoryRouter>
        <ClubTarjeta club={{ ...CLUB, ...club }} onCambio={onCambio} />
      </MemoryRouter>
    </ContextoEmpresa>,
  )
const texto = () => document.body.textContent ?? ''

test('a member sees his balance move, and a code for the till until it runs out', async () => {
  // The clock is moved by hand below; shouldAdvanceTime also lets it run along with real time.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  // The answer carries no vence_en_min, so the component falls back to its own ten minutes.
  fingirBackend({ 'public-menu': () => ({ codigo: '123456' }) })
  mostrar({})
  // textContent joins elements without a space, so order "#7" and the day "1 ene" read "#71 ene".
  expect(texto()).toContain('Usaste saldo · #71 ene−$50.00')
  // If notes of 'gana' movements were shown, "interna" would stand between the day and the amount.
  expect(texto()).toContain('Cashback2 ene$0.00')
  expect(texto()).toContain('la semana del 1 de marzo')
  expect(texto()).toContain('Da tu celular en caja')
  // The fixture has an expiry date, but with a balance of 0 the card does not mention it.
  expect(texto()).not.toContain('vence el')
  await act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Generar código' })))
  // Advancing by 0 moves no time but lets the pending answer arrive and render.
  await act(() => vi.advanceTimersByTimeAsync(0))
  expect(texto()).toContain('123456Vence en 10:00')
  // 600 - 475 leaves 125 seconds, which is 2:05.
  await act(() => vi.advanceTimersByTimeAsync(475_000))
  expect(texto()).toContain('Vence en 2:05')
  // 475 + 126 makes 601 seconds, one past the term, so the code has given way to the button.
  await act(() => vi.advanceTimersByTimeAsync(126_000))
  expect(screen.getByRole('button', { name: 'Generar código' })).toBeDefined()
})

test('joining needs no birthday, and the card is read again', async () => {
  const onCambio = vi.fn(async () => {})
  fingirBackend({
    'public-menu': ({ url, cuerpo }) => {
      // A birthday left blank must go out as null, not as an empty string.
      expect([url.searchParams.get('action'), cuerpo]).toEqual(['club_unirme', { cumple: null }])
      return {}
    },
  })
  mostrar({ miembro: false }, onCambio)
  // The fixture's bono_bienvenida is 0, so the line about the gift must be missing.
  expect(texto()).not.toContain('de regalo')
  fireEvent.click(screen.getByRole('button', { name: 'Unirme gratis' }))
  // The click does not wait for the request, so the test waits until the customer is read again.
  await vi.waitFor(() => expect(onCambio).toHaveBeenCalledOnce())
})

test('two rounds that were paid together and earned the same stay two, whatever comes after them', () => {
  const gana = { created_at: '2027-01-02T20:00:00Z', tipo: 'gana', monto: 5, nota: null }
  // The two share moment, kind and amount, so a key built from these would be the same for both
  // rows.
  const rondas = ['7', '8'].map((order_number) => ({ ...gana, order_number }))
  const { rerender } = render(<MovimientosClub movimientos={rondas} />)
  const ajuste = { ...gana, created_at: '2027-01-03T20:00:00Z', tipo: 'ajuste', order_number: null }
  // The new row in front shifts the index of the other two. All three must be there, with none
  // lost or doubled by React's matching of keys.
  rerender(<MovimientosClub movimientos={[ajuste, ...rondas]} />)
  expect(screen.getAllByRole('listitem')).toHaveLength(3)
})
