/*
 * Checks the order and number of writes that GuardadoEnCadena makes, and the states it reports.
 * Time is faked and the backend answers only on request, so a test can place an edit exactly
 * before, during or after a write. Most tests start from a stored 'a', let the pause of 1,200 ms
 * run out, and then compare all that was sent.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { GuardadoEnCadena } from '@/builder/guardado/GuardadoEnCadena.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A backend that answers when it is told to. */
function abrir(valor = 'a') {
  const enviados: string[] = []
  const respuestas: { listo: () => void; fallo: () => void }[] = []
  const estados: string[] = []
  const guardado = new GuardadoEnCadena(valor, {
    guardar: (texto) => {
      enviados.push(texto)
      // Stays open until responder settles it, oldest first, which keeps a write under way for as
      // long as a test needs.
      return new Promise<void>((listo, fallo) => respuestas.push({ listo, fallo }))
    },
    alCambiar: (estado) => estados.push(estado),
  })
  const responder = async (como: 'listo' | 'fallo' = 'listo') => {
    respuestas.shift()?.[como]()
    // Moves no time, but lets the promise callbacks run, so that the effects of the answer can be
    // seen by the next line.
    await vi.advanceTimersByTimeAsync(0)
  }
  return { guardado, enviados, estados, responder }
}

test('a burst of changes is one write, and one that is taken back is none', async () => {
  const { guardado, enviados, estados, responder } = abrir()
  guardado.cambiar('b')
  await vi.advanceTimersByTimeAsync(1_000)
  guardado.cambiar('bc')
  // The second change started the pause again: 2,199 ms after the first one nothing has been sent
  // yet, and one more millisecond sends 'bc'.
  await vi.advanceTimersByTimeAsync(1_199)
  expect(enviados).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  await responder()
  guardado.cambiar('bcd')
  // Equal to what was stored last, so the waiting timer is cancelled and the state goes straight
  // back to 'listo'.
  guardado.cambiar('bc')
  await vi.runAllTimersAsync()
  expect(enviados).toEqual(['bc'])
  expect(estados).toEqual(['pendiente', 'guardando', 'listo', 'pendiente', 'listo'])
})

test('writes never overtake each other, and a change taken back under way is written back', async () => {
  const { guardado, enviados, responder } = abrir('a')
  guardado.cambiar('b')
  await vi.advanceTimersByTimeAsync(1_200)
  // 'b' counts as stored from the moment it is sent, so 'a' is a change again although no answer
  // has come. Its pause runs out, but it waits behind the open write.
  guardado.cambiar('a')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(enviados).toEqual(['b'])
  await responder()
  expect(enviados).toEqual(['b', 'a'])
  expect(guardado.estado).toBe('guardando')
  await responder()
  expect(guardado.estado).toBe('listo')
})

test('after a failure nobody knows what is stored: the next change is sent, also one back to the start', async () => {
  const { guardado, enviados, responder } = abrir('a')
  guardado.cambiar('b')
  await vi.advanceTimersByTimeAsync(1_200)
  await responder('fallo')
  // Nothing is tried again by itself, however long it takes; only a new change or a call to vaciar
  // sends it.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([guardado.estado, enviados]).toEqual(['error', ['b']])
  // The starting value, yet it is sent: after the failure the stored text is unknown and equals no
  // value.
  guardado.cambiar('a')
  await vi.advanceTimersByTimeAsync(1_200)
  await responder()
  expect([guardado.estado, enviados]).toEqual(['listo', ['b', 'a']])
})

test('on closing, what waits is sent at once, behind what is under way', async () => {
  const { guardado, enviados, responder } = abrir()
  guardado.cambiar('b')
  await vi.advanceTimersByTimeAsync(1_200)
  guardado.cambiar('c')
  // Both calls wait for 'b'. The first to go on sends 'c', and the other finds that write under
  // way, waits again and then has nothing left to send, so 'c' goes out once.
  const [uno, otro] = [guardado.vaciar(), guardado.vaciar()]
  await responder()
  expect(enviados).toEqual(['b', 'c'])
  await responder()
  expect(await Promise.all([uno, otro])).toEqual([true, true])
  expect(enviados).toEqual(['b', 'c'])
  expect(await guardado.vaciar()).toBe(true)
})

test('a publication waits for the save before it, and what is edited meanwhile is saved after it', async () => {
  const { guardado, enviados, responder } = abrir('a')
  guardado.cambiar('b')
  await vi.advanceTimersByTimeAsync(1_200)
  const publicado = Promise.withResolvers<string>()
  const publicar = vi.fn(() => publicado.promise)
  const turno = guardado.enTurno(publicar)
  await vi.advanceTimersByTimeAsync(0)
  expect(publicar).not.toHaveBeenCalled()
  await responder()
  guardado.cambiar('bc')
  // The pause for 'bc' ends during the publication, but its write has to wait until the turn is
  // over.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([publicar.mock.calls.length, enviados]).toEqual([1, ['b']])
  publicado.resolve('b')
  await turno
  await responder()
  expect([guardado.estado, enviados]).toEqual(['listo', ['b', 'bc']])
})

test('what was published needs no draft, and what could not be published does', async () => {
  const { guardado, enviados, responder } = abrir('a')
  guardado.cambiar('b')
  // The publication reports 'b' as stored, which is what is on the screen, so the pending save is
  // cancelled.
  await guardado.enTurno(async () => 'b')
  await vi.runAllTimersAsync()
  expect([guardado.estado, enviados]).toEqual(['listo', []])
  guardado.cambiar('c')
  // The error reaches the caller, and the document is queued again with a fresh pause.
  await expect(guardado.enTurno(() => Promise.reject(new Error('no')))).rejects.toThrow('no')
  await vi.advanceTimersByTimeAsync(1_200)
  await responder()
  expect([guardado.estado, enviados]).toEqual(['listo', ['c']])
  // It may have been done without an answer.
  await expect(guardado.enTurno(() => Promise.reject(new Error('no')))).rejects.toThrow('no')
  // 'c' had been stored before, but the failed turn made that unknown, so it is sent a second time
  // without any edit.
  await vi.advanceTimersByTimeAsync(1_200)
  expect(enviados).toEqual(['c', 'c'])
})

test('a write that fails before it begins is a failure like any other', async () => {
  const guardado = new GuardadoEnCadena('a', {
    guardar: () => {
      throw new Error('no')
    },
  })
  guardado.cambiar('b')
  // A throw before there is a promise is caught like a rejection. The second call tries again
  // instead of taking the value for stored, and fails too.
  expect([await guardado.vaciar(), await guardado.vaciar(), guardado.estado]).toEqual([false, false, 'error'])
})
