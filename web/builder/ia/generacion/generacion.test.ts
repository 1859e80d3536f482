/*
 * Checks the rules of a run without a screen, a backend or a real clock. Plans are written as
 * short strings of letters, events are folded through the reducer, and the resulting state is
 * given to the functions that choose, sum up or label stages. All times are counted from one fixed
 * `AHORA`, so limits can be tested to the millisecond.
 */
import { describe, expect, test } from 'vitest'
import { normalizarBorrador } from '@/builder/ia/borrador/BorradorIA.ts'
import {
  ESTADO_GENERACION_INICIAL,
  type EstadoGeneracion,
  type EventoGeneracion,
  estadoInicialGeneracion,
  reductorGeneracion,
} from '@/builder/ia/generacion/EstadoGeneracion.ts'
import { estadoDeEtapa } from '@/builder/ia/generacion/estadoDeEtapa.ts'
import { etapasConError, etapasPorPedir } from '@/builder/ia/generacion/etapasPorPedir.ts'
import { etiquetaEtapa, resumenEtapas } from '@/builder/ia/generacion/resumenEtapas.ts'
import type { EtapaIA, PlanDeEtapas } from '../../../../supabase/functions/_comun/BorradorIA.ts'

const AHORA = Date.parse('2027-01-01T12:00:00Z')
const hace = (ms: number) => new Date(AHORA - ms).toISOString()
const etapa = (estado: EtapaIA['estado'], resto: Partial<EtapaIA> = {}): EtapaIA => ({
  estado,
  inicio: null,
  fin: null,
  error: null,
  intentos: 0,
  ...resto,
})
/** "p" waits, "g" runs, "l" is done, "e" has failed: the analysis, the parts of the menu, the writing. */
function plan(letras: string): PlanDeEtapas {
  const estados = { p: 'pendiente', g: 'generando', l: 'listo', e: 'error' } as const
  // The first letter is the analysis; with no letters it waits.
  const [analizar = etapa('pendiente'), ...resto] = [...letras].map((c) =>
    etapa(estados[c as keyof typeof estados]),
  )
  // Taken off the end, so what remains in `resto` is the menu: "llpp" has two parts, "pp" none.
  const redactar = resto.pop() ?? etapa('pendiente')
  return {
    version: 1,
    analizar,
    menu: { partes: resto.map((parte) => ({ ...parte, archivos: [] })) },
    redactar,
  }
}
/**
 * Applies the events in order, each to the state the one before left.
 */
const seguir = (estado: EstadoGeneracion, ...eventos: EventoGeneracion[]) =>
  eventos.reduce(reductorGeneracion, estado)
/**
 * A run already going, reached through `retomar` as when a draft is reopened.
 */
const corriendo = (letras: string) =>
  seguir(ESTADO_GENERACION_INICIAL, { tipo: 'retomar', etapas: plan(letras), ahora: AHORA })
const porPedir = (estado: EstadoGeneracion, ahora = AHORA) =>
  etapasPorPedir(estado, ahora).map(({ clave }) => clave)

test('a stage that runs for more than three minutes was left', () => {
  const de = (ms: number) => estadoDeEtapa(etapa('generando', { inicio: hace(ms) }), AHORA).estado
  // Exactly three minutes still counts as running; one millisecond more does not.
  expect([de(180_000), de(180_001)]).toEqual(['generando', 'error'])
  // Without a start the age is not a number, and no comparison with it holds, so the stage keeps
  // running.
  expect(estadoDeEtapa(etapa('generando'), AHORA).estado).toBe('generando')
  // A refusal does not undo a stage that is done, but it does replace the message of one that
  // failed.
  expect(estadoDeEtapa(etapa('listo'), AHORA, 'No')).toEqual({ estado: 'listo', error: null })
  expect(estadoDeEtapa(etapa('error', { error: 'Otro' }), AHORA, 'No').error).toBe('No')
})

// "llpp" gives 0.4: one for the analysis and one for a part, out of 1 + 2 + 2. "pp" gives 0.25,
// since a skipped menu counts as one unit done out of four.
test.each([
  ['pp', 'omitida', 0.25, 'Sin menú (lo puedes capturar después)'],
  ['llpp', 'generando', 0.4, 'Leyendo tu menú… 1/2'],
  ['pgp', 'generando', 0, 'Leyendo tu menú…'],
  ['lelp', 'error', 0.4, 'No pudimos leer parte de tu menú (1/2)'],
  ['llll', 'listo', 1, 'Leyendo tu menú 2/2'],
])('the plan %s has its menu %s and is done by %s', (letras, estado, avance, etiqueta) => {
  const resumen = resumenEtapas(plan(letras), AHORA)
  expect([resumen.menu.estado, resumen.avance, etiquetaEtapa('menu', resumen)]).toEqual([
    estado,
    avance,
    etiqueta,
  ])
})

describe('the stages to ask for', () => {
  // In "plgpp" one part runs, which leaves one of two places, for "menu:2". In "lelp" the failed
  // part holds back the writing, and in "glp" the running analysis does.
  test.each([
    ['ppppp', ['analizar', 'menu:0', 'menu:1']],
    ['plgpp', ['analizar', 'menu:2']],
    ['pegpp', ['analizar', 'menu:2']],
    ['lllp', ['redactar']],
    ['lp', ['redactar']],
    ['lelp', []],
    ['glp', []],
  ])('of %s are %o', (letras, claves) => {
    expect(porPedir(corriendo(letras))).toEqual(claves)
  })

  test('are not asked for twice within fifteen seconds, and never after a refusal', () => {
    const pedidas = ['analizar', 'menu:0', 'menu:1'].map(
      (clave): EventoGeneracion => ({ tipo: 'pedir', clave, ahora: AHORA }),
    )
    const estado = seguir(corriendo('ppppp'), ...pedidas)
    expect(porPedir(estado, AHORA + 14_999)).toEqual([])
    expect(porPedir(estado, AHORA + 15_000)).toEqual(['analizar', 'menu:0', 'menu:1'])
    const rechazada = seguir(estado, { tipo: 'rechazo', clave: 'menu:0', mensaje: 'No' })
    // The refused part frees its place while "menu:1", asked for a moment ago, keeps the other;
    // "menu:2" moves up.
    expect(porPedir(rechazada, AHORA + 1)).toEqual(['menu:2'])
    expect(etapasConError(rechazada, AHORA).map(({ clave }) => clave)).toEqual(['menu:0'])
    // A retry also brings a paused run back to running and forgets the refusals it names.
    const otraVez = seguir(rechazada, { tipo: 'pausar' }, { tipo: 'reintentar', claves: ['menu:0'] })
    expect([otraVez.fase, otraVez.rechazos]).toEqual(['corriendo', {}])
  })
})

test('a run follows its row, and answers that come late change nothing', () => {
  const iniciado = { tipo: 'iniciado', etapas: plan('pp') } as const
  const iniciando = seguir(ESTADO_GENERACION_INICIAL, { tipo: 'iniciar', ahora: AHORA })
  // The answer to the start arrives after the pause and must not set the run going again.
  const pausada = seguir(iniciando, { tipo: 'pausar' }, iniciado)
  expect([pausada.fase, seguir(pausada, { tipo: 'reanudar' }).fase]).toEqual(['pausado', 'inactivo'])

  const fila = (letras: string, estado: 'generando' | 'publicado' = 'generando') =>
    ({ tipo: 'fila', estado, etapas: plan(letras) }) as const
  // Of three refusals one outlives the new row: the analysis is now running and the plan has no
  // "menu:7", while the writing still waits.
  const rechazada = seguir(
    iniciando,
    iniciado,
    { tipo: 'rechazo', clave: 'analizar', mensaje: 'No' },
    { tipo: 'rechazo', clave: 'menu:7', mensaje: 'No' },
    { tipo: 'rechazo', clave: 'redactar', mensaje: 'No' },
    fila('gp'),
  )
  expect(rechazada.rechazos).toEqual({ redactar: 'No' })
  // A row already published counts as finished too.
  expect(seguir(rechazada, fila('ll', 'publicado')).fase).toBe('listo')
  // A paused run stays paused even when its row is finished.
  expect(seguir(pausada, fila('ll', 'publicado')).fase).toBe('pausado')
})

test('a draft opens where its run stands', () => {
  const abrir = (fila: object) => {
    const borrador = normalizarBorrador({ id: 'a', company_id: 'b', ...fila })
    // Passes on the null of a row that cannot be normalised instead of opening it.
    return borrador && estadoInicialGeneracion(borrador, AHORA)
  }
  const etapas = { ...plan('gp'), analizar: etapa('generando', { inicio: hace(65_000) }) }
  // A plan that can be resumed outweighs the row's `error`, and the run is dated from its stage,
  // so the time shown does not restart at zero.
  expect(abrir({ estado: 'error', etapas })).toMatchObject({ fase: 'corriendo', inicio: AHORA - 65_000 })
  // Stages that do not form a plan cannot be resumed, so the row's failure shows.
  expect(abrir({ estado: 'error', etapas: { analizar: {} } })).toMatchObject({
    fase: 'inactivo',
    error: 'No se pudo generar tu sitio.',
  })
  expect(abrir({})).toEqual(ESTADO_GENERACION_INICIAL)
  expect(normalizarBorrador(null)).toBeNull()
})
