// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import { type BorradorIA, normalizarBorrador } from '@/builder/ia/borrador/BorradorIA.ts'
import { PasoGeneracion } from '@/builder/ia/generacion/PasoGeneracion.tsx'
import { ErrorSitioIA } from '@/builder/ia/llamarSitioIA.ts'

// The channel never reports a change here, so what the screen learns comes from its own reads: on
// opening, every three seconds and after an answer.
vi.mock('@/core/cambios/abrirCanal.ts', () => ({ abrirCanal: () => () => {} }))

const etapa = (estado: string) => ({ estado, inicio: null, fin: null, error: null, intentos: 0 })
/**
 * With no menu parts the menu counts as skipped, so the writing waits for the analysis alone.
 */
const plan = (analizar: string, redactar: string) => ({
  version: 1,
  analizar: etapa(analizar),
  menu: { partes: [] },
  redactar: etapa(redactar),
})
/**
 * `datos` is spread last and may replace the default `updated_at` of "1". The cast drops the null
 * that `normalizarBorrador` can return.
 */
const fila = (datos: object) =>
  normalizarBorrador({ id: 'b', company_id: 'e', updated_at: '1', ...datos }) as BorradorIA

const cuota = { usadas_mes: 1, limite_mes: 10, secciones_usadas: 0, secciones_limite: 40, disponible: true }
/**
 * The row as the backend has it. `leerBorrador` looks the variable up at each call, so assigning
 * it changes what the next read finds.
 */
let guardada: BorradorIA
const api = {
  leerBorrador: vi.fn(async () => guardada),
  cuota: vi.fn(async () => cuota as typeof cuota | null),
  iniciar: vi.fn(),
  etapa: vi.fn(async () => {}),
}
const onListo = vi.fn()

// Clearing forgets the recorded calls but keeps implementations: one set with `mockImplementation`
// or `mockResolvedValue` lasts into the tests after it.
beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
})
// Unmounting comes first, so that the hook clears its intervals on the same fake clock that made
// them.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

async function abrir(borrador: BorradorIA): Promise<void> {
  guardada = borrador
  const nada = () => {}
  render(
    <PasoGeneracion
      api={api as unknown as ApiSitioIA}
      borrador={borrador}
      onIniciar={async () => {}}
      onListo={onListo}
      onAtras={nada}
      onVolverDespues={nada}
    />,
  )
  await pasar(0)
}
/**
 * The async variant also lets pending promises settle, and `act` applies the state they set. Even
 * 0 ms is enough for an answer that is ready.
 */
const pasar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const pulsar = async (nombre: string) => {
  fireEvent.click(screen.getByRole('button', { name: nombre }))
  await pasar(0)
}

test('a run that goes on already is joined, each stage is asked for once, and the site handed over once', async () => {
  await abrir(fila({}))
  // The refusal with 409 comes after the row has changed, so the read that follows it finds a run
  // to join.
  api.iniciar.mockImplementation(async () => {
    guardada = fila({ estado: 'generando', etapas: plan('pendiente', 'pendiente') })
    throw new ErrorSitioIA('Ya se está generando.', { status: 409, definitivo: true })
  })
  // The promise runs its callback at once, so `soltar` is already the real resolver when the
  // button is pressed, and the stage stays unanswered until it is called.
  let soltar = () => {}
  api.etapa.mockReturnValueOnce(new Promise<void>((listo) => (soltar = listo)))
  await pulsar('Generar mi sitio')
  expect(screen.getByText('Analizando tu marca y fotos…')).toBeTruthy()
  // Its answer takes longer than the wait after which it would be asked for again.
  await pasar(20_000)
  expect(api.etapa.mock.calls).toEqual([['b', 'analizar', undefined]])

  // The row has to be finished before the answer is let go, since the hook reads it right after.
  guardada = fila({ estado: 'listo', etapas: plan('listo', 'listo'), resultado: { secciones: [] } })
  soltar()
  await pasar(10_000)
  expect(onListo).toHaveBeenCalledTimes(1)
  const leidas = api.leerBorrador.mock.calls.length
  await pasar(10_000)
  // The phase has left `corriendo`, which ends the polling: ten more seconds add no read.
  expect(api.leerBorrador).toHaveBeenCalledTimes(leidas)
})

test('a run that ended while nobody looked is handed over at once', async () => {
  const antes = fila({ estado: 'generando' })
  // Handed over because it has a result, is newer ("2" against "1") and the draft on the screen
  // was not yet `listo`.
  api.leerBorrador.mockResolvedValueOnce(fila({ estado: 'listo', resultado: {}, updated_at: '2' }))
  await abrir(antes)
  expect(onListo).toHaveBeenCalledTimes(1)
})

test('nothing begins without a generation left; what cannot be read stops nobody', async () => {
  api.cuota.mockResolvedValueOnce({ ...cuota, usadas_mes: 10, disponible: false })
  await abrir(fila({}))
  // A function, so that it finds the button of the second render too.
  const boton = () => screen.getByRole('button', { name: 'Generar mi sitio' }) as HTMLButtonElement
  expect(screen.getByText('Ya usaste las de este mes. Se renuevan el día 1.')).toBeTruthy()
  expect(boton().disabled).toBe(true)
  cleanup()
  // Not just once: the quota is read again whenever the phase changes.
  api.cuota.mockResolvedValue(null)
  await abrir(fila({}))
  expect(boton().disabled).toBe(false)
  api.iniciar.mockRejectedValueOnce(new ErrorSitioIA('No hay quien lea.', { status: 500 }))
  await pulsar('Generar mi sitio')
  expect(screen.getByRole('alert').textContent).toBe('No hay quien lea.')
  expect(screen.getByRole('button', { name: 'Intentar de nuevo' })).toBeTruthy()
})
