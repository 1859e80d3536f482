/*
 * Holds the till and the database to one table of cases on when a promotion counts. A case gives
 * hours, days and perhaps a channel, with moments at which the promotion is offered and others at
 * which it is not. Each moment is put both to promocionVigente and to the SQL function se_ofrece,
 * on a test server started once for all cases, and both answers must equal the expected one.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import {
  type CanalPromocion,
  promocionVigente,
  type TerminosPromocion,
} from '@/menu/promociones/promocionVigente.ts'

interface Servidor {
  readonly base: {
    consultar<Dato>(texto: string, valores: readonly unknown[]): Promise<Dato[]>
  }
  cerrar(): Promise<void>
}

/**
 * The module is loaded at run time and its shape is declared here, so the types rest on Servidor
 * and not on the server's own code.
 */
const { abrirServidorDePrueba } = await vi.importActual<{
  abrirServidorDePrueba(carpetaSupabase: string): Promise<Servidor>
}>('../../../server/pruebas/servidor.ts')

let servidor: Servidor
beforeAll(async () => {
  servidor = await abrirServidorDePrueba('supabase')
})
afterAll(() => servidor.cerrar())

interface Caso {
  readonly horas: readonly [string | null, string | null]
  readonly dias: readonly string[]
  readonly canal?: CanalPromocion
  readonly si?: readonly string[]
  readonly no?: readonly string[]
}

/**
 * Day names and dates must fit each other, because the till is given the name while the backend is
 * given the date: 2027-01-07 is a Thursday.
 */
const FECHAS = { jueves: '2027-01-07', viernes: '2027-01-08', sabado: '2027-01-09', domingo: '2027-01-10' }

test.each<Caso>([
  { horas: ['13:00', '19:00'], dias: ['viernes'], si: ['viernes 13:00:00', 'viernes 19:00:00'] },
  {
    horas: ['13:00', '19:00'],
    dias: ['viernes'],
    no: ['viernes 12:59:59', 'viernes 19:00:01', 'sabado 18:00:00'],
  },
  { horas: ['13:00', '19:00'], dias: [], si: ['domingo 18:00:00'], no: ['domingo 20:00:00'] },
  { horas: [null, null], dias: ['viernes'], si: ['viernes 00:00:00'], no: ['sabado 00:00:00'] },
  // One limit alone counts.
  {
    horas: ['13:00', null],
    dias: ['viernes'],
    si: ['viernes 23:59:59'],
    no: ['viernes 08:04:00', 'sabado 08:04:00'],
  },
  { horas: [null, '13:00'], dias: ['viernes'], si: ['viernes 00:00:00'], no: ['viernes 13:00:01'] },
  // After midnight the day before decides.
  {
    horas: ['20:00', '02:00'],
    dias: ['viernes', 'domingo'],
    si: ['viernes 20:00:00', 'sabado 02:00:00', 'domingo 23:00:00'],
    no: ['viernes 01:00:00', 'viernes 19:59:59', 'sabado 02:00:01', 'sabado 20:00:00', 'domingo 01:00:00'],
  },
  { horas: ['20:00', '02:00'], dias: ['sabado'], si: ['domingo 01:00:00'], no: ['sabado 01:00:00'] },
  // As long as Friday's evening is served, its guests get what they came for.
  {
    horas: [null, null],
    dias: ['viernes'],
    si: ['sabado 01:00:00 anoche'],
    no: ['viernes 01:00:00 anoche'],
  },
  { horas: ['18:00', null], dias: ['viernes'], si: ['sabado 01:00:00 anoche'] },
  { horas: ['13:00', '19:00'], dias: [], no: ['sabado 01:00:00 anoche'] },
  { canal: 'pickup', horas: [null, null], dias: [], no: ['viernes 18:00:00'] },
])(
  'till and backend offer $dias $horas at $si and not at $no',
  async ({ horas, dias, canal = 'dine_in', si = [], no = [] }) => {
    // The till compares times as text, so the seconds are needed: "19:00:00" sorts after "19:00"
    // and would miss its own limit. Null stays null.
    const [desde, hasta] = horas.map((hora) => hora && `${hora}:00`)
    const promocion = {
      is_active: true,
      valid_dine_in: true,
      valid_pickup: false,
      valid_delivery: false,
      valid_days: [...dias],
      valid_from_time: desde,
      valid_until_time: hasta,
    } as TerminosPromocion
    const esperadas = [
      ...si.map((momento) => [momento, true] as const),
      ...no.map((momento) => [momento, false] as const),
    ]
    for (const [momento, vale] of esperadas) {
      // "sabado 01:00:00 anoche" has a third word, which says that Friday's evening is still being
      // served; without it, anoche is undefined.
      const [dia, hora, anoche] = momento.split(' ') as [keyof typeof FECHAS, string, string?]
      // The added half second checks that a limit includes its whole last second: 19:00:00.5 still
      // counts until 19:00. With anoche the date passed last is one day back, so Saturday
      // 2027-01-09 becomes Friday 2027-01-08.
      const [fila] = await servidor.base.consultar<{ vale: boolean }>(
        `select privado.se_ofrece(jsonb_populate_record(null::public.promotions, $1), $2, $3::timestamp, $3::timestamp::date - $4::integer) as vale`,
        [JSON.stringify(promocion), canal, `${FECHAS[dia]} ${hora}.5`, anoche ? 1 : 0],
      )
      // The moment stands on both sides so that a failure names it, next to which of the two
      // answers was wrong.
      expect({
        momento,
        caja: promocionVigente(promocion, canal, { dia, hora, sigueAnoche: anoche !== undefined }),
        backend: fila?.vale,
      }).toEqual({
        momento,
        caja: vale,
        backend: vale,
      })
    }
  },
)
