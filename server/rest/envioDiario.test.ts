/*
 * Checks the daily bounds with small limits: first the counter alone, by a clock that the test
 * moves, then how accounts, teams and new teams share theirs, on a made-up base that takes the
 * team from the second word of `sub`.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { EnvioDeHoy } from './envioDeHoy.ts'
import { EnvioDiario } from './envioDiario.ts'

test('an account that has sent its share waits for the next day, and keeps nobody else waiting', () => {
  vi.useFakeTimers({ now: new Date('2027-01-01T20:00:00Z') })
  onTestFinished(() => void vi.useRealTimers())
  const diario = new EnvioDiario(100)
  // 60 fit into 100; 60 more would make 120 and are not counted, so 40 still fit.
  expect([diario.admite('ana', 60), diario.admite('ana', 60), diario.admite('ana', 40)]).toEqual([
    true,
    false,
    true,
  ])
  expect([diario.admite('ana', 1), diario.admite('luis', 100)]).toEqual([false, true])
  vi.setSystemTime(new Date('2027-01-02T01:00:00Z'))
  expect(diario.admite('ana', 100)).toBe(true)
})

test('a team shares its day, and new ones what they have together', async () => {
  const preguntados: unknown[] = []
  const base = {
    equipoDe: async ({ sub }: { readonly sub?: string }) => sub?.split(' ')[1] ?? null,
    async consultar(_: string, [equipo]: readonly unknown[] = []) {
      preguntados.push(equipo)
      return [{ nuevo: equipo !== 'vieja' }]
    },
  }
  const limites = { cuenta: 100, equipo: 150, nuevo: 10, nuevos: 50 }
  const envios = new EnvioDeHoy(base as never, '/', limites)
  const enviar = (quien: string, largo: number) =>
    envios.admite({ quien, reclamos: { role: 'authenticated', sub: quien } }, largo)
  // The team has 150: after the first 100, 60 would make 160, but 50 just fit.
  expect([
    await enviar('ana vieja', 100),
    await enviar('luis vieja', 60),
    await enviar('luis vieja', 50),
  ]).toEqual([true, false, true])
  // A busy evening's calls don't each add up all its years.
  expect(preguntados).toEqual(['vieja'])
  // 40 is beyond a new team's own 10 and goes to the shared 50, where a second 40 finds no room.
  // The last 10 fit into the team's own share.
  expect([await enviar('eva una', 40), await enviar('leo otra', 40), await enviar('leo otra', 10)]).toEqual([
    true,
    false,
    true,
  ])
})
