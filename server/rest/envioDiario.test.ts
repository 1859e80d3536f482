import { expect, onTestFinished, test, vi } from 'vitest'
import { EnvioDiario } from './envioDiario.ts'

test('an account that has sent its share waits for the next day, and keeps nobody else waiting', () => {
  vi.useFakeTimers({ now: new Date('2027-01-01T20:00:00Z') })
  onTestFinished(() => void vi.useRealTimers())
  const diario = new EnvioDiario(100)
  expect([diario.admite('ana', 60), diario.admite('ana', 60), diario.admite('ana', 40)]).toEqual([
    true,
    false,
    true,
  ])
  expect([diario.admite('ana', 1), diario.admite('luis', 100)]).toEqual([false, true])
  vi.setSystemTime(new Date('2027-01-02T01:00:00Z'))
  expect(diario.admite('ana', 100)).toBe(true)
})
