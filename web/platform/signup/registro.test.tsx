// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  crearRestaurante,
  reenviarConfirmacion,
  revisarDireccion,
  type VeredictoDireccion,
} from '@/platform/signup/backendDelAlta.ts'
import { fuerzaContrasena, textoFuerza } from '@/platform/signup/fuerzaContrasena.ts'
import Registro from '@/platform/signup/Registro.tsx'
import { siguienteVenta, VENTA_INICIAL } from '@/platform/signup/ventaDeMuestra.ts'

// Only the calls to the backend are replaced. The form, its rules and the address check run for
// real, so these tests go through the rendered page.
vi.mock('@/platform/signup/backendDelAlta.ts', () => ({
  revisarDireccion: vi.fn(),
  crearRestaurante: vi.fn(),
  reenviarConfirmacion: vi.fn(),
}))
const LIBRE: VeredictoDireccion = { disponible: true, motivo: null, sugerencias: [] }

beforeEach(() => {
  // Has to come before `render`: the pause of the address check and the resend countdown must be
  // started on the fake clock.
  vi.useFakeTimers()
  vi.mocked(revisarDireccion).mockResolvedValue(LIBRE)
  render(
    <MemoryRouter>
      <Registro />
    </MemoryRouter>,
  )
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  // Forgets the prepared answers along with the recorded calls, so that no test inherits a refusal
  // from the one before.
  vi.resetAllMocks()
})

const campo = (etiqueta: string) => screen.getByLabelText<HTMLInputElement>(etiqueta)
const escribir = (etiqueta: string, value: string) => fireEvent.change(campo(etiqueta), { target: { value } })
/**
 * The async variant lets promises settle between timers, which the address check needs because it
 * awaits the backend inside its timeout.
 */
const pasar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
/**
 * Waiting for `act` also settles what the click set off, so the outcome is on the page when this
 * returns.
 */
const pulsar = (name: string | RegExp) =>
  act(async () => void fireEvent.click(screen.getByRole('button', { name })))
const hay = (texto: string | RegExp) => screen.queryByText(texto) !== null

/**
 * Fills in both steps with valid data and stops short of sending, so each test decides what the
 * backend answers.
 */
async function llegarALaCuenta() {
  escribir('Nombre del restaurante', 'Café Niño')
  // Longer than the 350 ms pause, so the address has its verdict before `Continuar` is pressed.
  await pasar(400)
  await pulsar('Continuar')
  escribir('Tu nombre', 'Ana')
  // Brackets, dashes and spaces do not count: ten digits are left, and the rule asks for seven.
  escribir('Teléfono / WhatsApp', '(300) 123-45 67')
  escribir('Correo', 'ana@prueba.test')
  escribir('Contraseña', 'ocho 8888')
  fireEvent.click(screen.getByRole('checkbox'))
}

test('the address follows the name until somebody edits it, and each is checked once nobody types on', async () => {
  escribir('Nombre del restaurante', 'Café Niñ')
  // 50 ms short of the pause, so the next change cancels this check and only the finished name
  // reaches the backend.
  await pasar(300)
  escribir('Nombre del restaurante', 'Café Niño')
  expect(campo('Dirección web').value).toBe('cafe-nino')
  await pasar(350)
  expect(vi.mocked(revisarDireccion).mock.calls).toEqual([['cafe-nino', 'Café Niño']])
  expect(hay(/está disponible$/)).toBe(true)

  // Lower-cased and stripped of the space and the exclamation mark, this becomes `milocal`. From
  // here on a new name leaves the address alone.
  escribir('Dirección web', 'Mi Local!')
  escribir('Nombre del restaurante', 'Otro')
  expect(campo('Dirección web').value).toBe('milocal')
  // Judged here at once, and by the backend as well, which has something to propose.
  escribir('Dirección web', 'pos')
  expect(hay('Esa dirección está reservada por Tavrix.')).toBe(true)
  const propuesta = { disponible: false, motivo: 'reserved', sugerencias: ['pos-oficial'] }
  vi.mocked(revisarDireccion).mockResolvedValue(propuesta)
  await pasar(350)
  await pulsar('pos-oficial')
  expect(campo('Dirección web').value).toBe('pos-oficial')

  // An answer that comes when the field has been emptied is about nothing any more.
  const tardia = Promise.withResolvers<VeredictoDireccion>()
  vi.mocked(revisarDireccion).mockReturnValue(tardia.promise)
  await pasar(350)
  escribir('Dirección web', '')
  // Emptying the field ran the cleanup of the effect, which set `vigente` to false, so this answer
  // is dropped and the neutral hint stays.
  await act(async () => tardia.resolve(LIBRE))
  expect(hay('Aquí estará tu tienda en línea y tu sistema.')).toBe(true)
})

test('after a bad moment of the line, going on asks for the address again', async () => {
  // Null means the address could not be checked. It holds for one call; the next gets `LIBRE`
  // again from `beforeEach`.
  vi.mocked(revisarDireccion).mockResolvedValueOnce(null)
  escribir('Nombre del restaurante', 'Café Niño')
  await pasar(350)
  expect(hay('No pudimos revisar la dirección. Intenta de nuevo en un momento.')).toBe(true)
  // With the address undecided this press does not go on: it leads to the address field and asks
  // once more. The same press after the pause then reaches the second step.
  await pulsar('Continuar')
  expect(document.activeElement).toBe(campo('Dirección web'))
  await pasar(350)
  await pulsar('Continuar')
  expect(document.activeElement).toBe(campo('Tu nombre'))
})

test('a refusal keeps what was typed and leads to what is wrong', async () => {
  await llegarALaCuenta()
  // `llegarALaCuenta` ticked the box, so this click takes the tick away.
  fireEvent.click(screen.getByRole('checkbox'))
  await pulsar('Crear mi restaurante')
  expect(hay('Necesitas aceptarlos para continuar.')).toBe(true)
  await pasar(0)
  expect(document.activeElement).toBe(screen.getByRole('checkbox'))
  expect(crearRestaurante).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('checkbox'))

  vi.mocked(crearRestaurante).mockResolvedValueOnce({
    rechazo: { error: 'Ya existe.', code: 'email_exists' },
  })
  await pulsar('Crear mi restaurante')
  expect(screen.getByRole('alert').textContent).toMatch(/^Ese correo ya tiene cuenta. Inicia sesión o/)
  // The offer to sign in belongs to the refused address. Once another is typed, only the backend's
  // own words remain.
  escribir('Correo', 'luz@prueba.test')
  expect(screen.getByRole('alert').textContent).toBe('Ya existe.')

  // The address stands on the first step, so this refusal leads back there although it was sent
  // from the second.
  vi.mocked(crearRestaurante).mockResolvedValueOnce({
    rechazo: { error: 'Elige otra.', code: 'slug_unavailable', suggestions: ['cafe-nino-2'] },
  })
  await pulsar('Crear mi restaurante')
  expect(document.activeElement).toBe(campo('Nombre del restaurante'))
  expect(hay('Esa dirección ya la usa otro restaurante.')).toBe(true)
  await pulsar('cafe-nino-2')
  await pasar(350)
  await pulsar('Continuar')
  expect(campo('Correo').value).toBe('luz@prueba.test')

  // `city` is a name of the request that `CAMPOS_PASO_UNO` lists, hence the first step again.
  // Without an `error` text the general message stands in.
  vi.mocked(crearRestaurante).mockResolvedValueOnce({ rechazo: { fields: ['city'] } })
  await pulsar('Crear mi restaurante')
  expect(campo('Ciudad (opcional)')).toBeTruthy()
  expect(screen.getByRole('alert').textContent).toBe('No se pudo completar el registro')
})

test('the mail can be had again a minute later', async () => {
  vi.mocked(crearRestaurante).mockResolvedValue({
    respuesta: {
      ok: true,
      slug: 'cafe-nino',
      login_url: 'https://cafe-nino.tavrix.mx/pos',
      email_sent: false,
    },
  })
  vi.mocked(reenviarConfirmacion).mockResolvedValue(true)
  await llegarALaCuenta()
  await pulsar('Crear mi restaurante')
  expect(document.activeElement?.textContent).toBe('¡Tu restaurante está listo!')
  expect(screen.getByRole('status').textContent).toMatch(/^Confirma tu correo ana@prueba.test para entrar/)
  const reenviar = () => screen.getByRole<HTMLButtonElement>('button', { name: /^Reenviar correo/ })
  expect([reenviar().textContent, reenviar().disabled]).toEqual(['Reenviar correo (60 s)', true])
  // Sixty ticks of one second, after which the button opens and loses its counter.
  await pasar(60_000)
  await pulsar('Reenviar correo')
  expect(reenviarConfirmacion).toHaveBeenCalledWith('ana@prueba.test', 'https://cafe-nino.tavrix.mx/pos')
  expect(hay(/^Listo, te lo volvimos a mandar a ana@prueba.test/)).toBe(true)
  // A success shuts the button for another minute.
  expect(reenviar().disabled).toBe(true)
})

// `ochoocho8` stays at 1 because a digit earns its point only together with a symbol, while
// `doceletrasss` gains one by its 12 characters alone.
test.each([
  ['', -1, 'Mínimo 8 caracteres'],
  ['cinco', 0, 'Faltan 3'],
  ['ochoocho', 1, 'Aceptable'],
  ['ochoocho8', 1, 'Aceptable'],
  ['doceletrasss', 2, 'Buena'],
  ['DoceLetrasss', 3, 'Muy buena'],
  ['DoceLetras 7', 4, 'Excelente'],
])('the password %j has the strength %i', (clave, fuerza, texto) => {
  expect([fuerzaContrasena(clave), textoFuerza(clave)]).toEqual([fuerza, texto])
})

test('the sample day never sells more than a restaurant does', () => {
  let venta = VENTA_INICIAL
  const montos = Array.from({ length: 60 }, () => {
    venta = siguienteVenta(venta)
    return venta.monto
  })
  // 8640 + 312 = 8952, and 8952 + 189 = 9141.
  expect(montos.slice(0, 2)).toEqual([8952, 9141])
  expect(Math.max(...montos)).toBeLessThanOrEqual(14_800)
  // The starting amount itself is not in the list, so both hits are fresh starts: the 21st and the
  // 41st sale would have passed 14,800.
  expect(montos.filter((monto) => monto === 8640)).toHaveLength(2)
})
