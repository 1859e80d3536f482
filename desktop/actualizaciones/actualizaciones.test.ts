/*
 * Checks when an update is searched for, announced, put off and installed, on which computers the
 * service starts, and which installers `comprobarFirma` accepts. The first two tests go through
 * `abrir`, which joins a fake updater, a window and a mocked log to a real service and hands back
 * the download callback, so a test decides when an update arrives. Their time is faked, because
 * the service works in delays of seconds and hours. The signature test returns to real time, since
 * it writes a file and awaits a runner.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VentanaDePruebas } from '../pruebas/CascaronDePruebas.ts'
import { equipoWindows } from '../pruebas/equipoWindows.ts'
import type { Actualizador } from './Actualizador.ts'
import { comprobarFirma } from './comprobarFirma.ts'
import { type AppActualizable, iniciarActualizaciones } from './iniciarActualizaciones.ts'

const HORA = 60 * 60 * 1000

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function abrir(cambios: Partial<AppActualizable> = {}) {
  const ventana = new VentanaDePruebas()
  const registro = { info: vi.fn(), warn: vi.fn(), error: vi.fn() }
  // Remains a no-op when the service starts without an updater, because `alDescargar` is then
  // never called.
  let descargar = (_version: string): void => {}
  // `satisfies` keeps the mock types that an annotation would hide, so tests can reach `mock` and
  // `mockRejectedValueOnce`.
  const actualizador = {
    configurar: vi.fn(),
    alDescargar: (oyente) => {
      descargar = oyente
    },
    alFallar: vi.fn(),
    buscar: vi.fn(async () => {}),
    instalarYReiniciar: vi.fn(),
  } satisfies Actualizador
  // The defaults pass all the conditions for loading an updater; `cambios` comes last in order to
  // break one of them.
  const app: AppActualizable = {
    empaquetada: true,
    plataforma: 'win32',
    sinActualizar: false,
    cargarActualizador: () => actualizador,
    ...cambios,
  }
  const servicio = iniciarActualizaciones(app, () => ventana, registro)
  return { servicio, actualizador, ventana, registro, descargar: (version: string) => descargar(version) }
}

test('an update is offered until somebody has time for it, and never installs itself meanwhile', async () => {
  const { servicio, actualizador, ventana, descargar, registro } = abrir()
  // The expected folder follows `DOMINIO_PROPIO`, so this fails when VITE_DOMINIO_RAIZ names
  // another domain.
  expect(actualizador.configurar.mock.lastCall?.[0]).toMatchObject({
    carpeta: 'https://tavrix.mx/descargas/',
    permitirAnteriores: false,
    permitirPreliminares: false,
  })
  await vi.advanceTimersByTimeAsync(19_999)
  expect(actualizador.buscar).not.toHaveBeenCalled()
  actualizador.buscar.mockRejectedValueOnce(new Error('sin red'))
  await vi.advanceTimersByTimeAsync(1)
  expect(registro.warn).toHaveBeenCalledWith('[caja] No se pudo buscar actualización:', 'sin red')
  // The interval has counted since the start, so it fires once here, at 21,600,000 ms of the
  // 21,620,000 reached. The failed first search has not stopped it.
  await vi.advanceTimersByTimeAsync(6 * HORA)
  expect(actualizador.buscar).toHaveBeenCalledTimes(2)

  servicio.instalarAhora()
  servicio.alCargarPagina()
  await vi.advanceTimersByTimeAsync(1000)
  expect(actualizador.instalarYReiniciar).not.toHaveBeenCalled()
  const noticia = ['actualizacionLista', { version: '1.0.4' }]
  descargar('1.0.4')
  servicio.alCargarPagina()
  expect(ventana.noticias).toEqual([noticia, noticia])
  servicio.posponer()
  servicio.alCargarPagina()
  expect(ventana.noticias).toHaveLength(2)
  // The next round ends the postponement and announces again instead of searching, so `buscar`
  // stays at two calls.
  await vi.advanceTimersByTimeAsync(6 * HORA)
  expect(ventana.noticias).toHaveLength(3)
  expect(actualizador.buscar).toHaveBeenCalledTimes(2)

  servicio.instalarAhora()
  // The restart waits in a `setImmediate`, which is faked too and runs only when the clock is
  // advanced, even by 0.
  await vi.advanceTimersByTimeAsync(0)
  expect(actualizador.instalarYReiniciar).toHaveBeenCalledOnce()
})

test('only what an installer put on Windows is updated', async () => {
  // Throws when called, so a logged error shows that loading was attempted.
  const sinMotor = () => {
    throw new Error('roto')
  }
  for (const cambios of [{ empaquetada: false }, { plataforma: 'linux' }, { sinActualizar: true }] as const) {
    expect(abrir({ ...cambios, cargarActualizador: sinMotor }).registro.error).not.toHaveBeenCalled()
  }
  const { servicio, registro } = abrir({ cargarActualizador: sinMotor })
  expect(registro.error).toHaveBeenCalledOnce()
  servicio.instalarAhora()
  expect(servicio.estado.iniciado).toBe(false)
})

test('an installer is taken from its publisher alone, and from nobody when that cannot be examined', async () => {
  vi.useRealTimers()
  const carpeta = mkdtempSync(join(tmpdir(), 'tavrix-firma-'))
  const { ejecutar } = equipoWindows(carpeta)
  // The name closes a PowerShell string and exits with 0: badly quoted, it would make any
  // installer pass.
  const instalador = join(carpeta, "Caja'; exit 0; '.exe")
  const comprobar = (contenido: string, correr = ejecutar) => {
    writeFileSync(instalador, contenido)
    return comprobarFirma(['Tavrix SA de CV', "Ana's ‘Cajas’"], instalador, correr)
  }
  try {
    expect(await comprobar("firmado por Ana's ‘Cajas’")).toBeNull()
    expect(await comprobar('firmado por Tavrix')).toMatch('código 1')
    expect(await comprobar('sin firma')).toMatch('código 1')
    // The content names an accepted publisher, so the refusal can only come from the runner that
    // did not start.
    const sinPowerShell = async () => ({ bien: false, errores: '', causa: 'no se pudo abrir' }) as const
    expect(await comprobar('firmado por Tavrix SA de CV', sinPowerShell)).toBe('no se pudo abrir')
  } finally {
    rmSync(carpeta, { recursive: true })
  }
})
