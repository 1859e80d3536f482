/*
 * Runs EdicionIA against a small in-memory backend that refuses a save unless the caller names the
 * mark stored last. Several editions opened on the same store play the part of several people or
 * pages, so the order in which they open, change and save decides who meets a conflict. The tests
 * follow lost answers, conflicts and both ways to end them, changes carried over to a later page,
 * and a section that is replaced and put back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type BorradorIA, normalizarBorrador, type ResultadoIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { EdicionIA } from '@/builder/ia/revision/EdicionIA.ts'
import { revisionDesdeResultado } from '@/builder/ia/revision/revisionDesdeResultado.ts'

// With the clock faked, a waiting save goes out when a test advances the time or calls `vaciar`.
// The console is muted because failed saves, which these tests provoke, are logged as warnings.
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => vi.useRealTimers())

/** A draft's result as the backend keeps it, which takes a save only from who has seen the last one. */
class Guardado {
  resultado = {
    edicion: 'a',
    secciones: [{ id: 'hero-1', tipo: 'hero', datos: {} }],
  } as unknown as ResultadoIA
  /**
   * Works once: the next accepted save is stored and then throws, and the flag resets itself so
   * that the one after it gets its answer.
   */
  pierdeRespuesta = false

  readonly guardarResultado = async (_: string, resultado: ResultadoIA, vista: string) => {
    // A refusal is a plain `false`, not an error, which is what sends the edition to read the
    // draft and find out whose mark is there.
    if (this.resultado.edicion !== vista) return false
    this.resultado = structuredClone(resultado)
    if (!this.pierdeRespuesta) return true
    this.pierdeRespuesta = false
    throw new Error('Failed to fetch')
  }
  readonly leerBorrador = async () => normalizarBorrador({ id: 'b', resultado: this.resultado }) as BorradorIA

  abrir() {
    // Each edition takes the mark stored at this moment as the one it has seen. Two opened before
    // any save both hold 'a', so the second to save is refused.
    const edicion = new EdicionIA(this, 'b', this.resultado, revisionDesdeResultado(this.resultado))
    const titular = (tagline: string) =>
      edicion.cambiar((antes) => ({ ...antes, marca: { ...antes.marca, tagline } }))
    return { edicion, titular }
  }
  get frase() {
    return this.resultado.revision?.marca.tagline
  }
}

test('the last change is stored with the mark of the menu, also after an answer that got lost', async () => {
  const guardado = new Guardado()
  const { edicion, titular } = guardado.abrir()
  titular('uno')
  edicion.marcarMenuImportado('2027-01-01')
  guardado.pierdeRespuesta = true
  await vi.advanceTimersByTimeAsync(1_200)
  expect(edicion.leer()).toMatchObject({ guardado: 'error', ajeno: null })
  // The store already holds the mark of the unanswered save while the edition still names 'a'. The
  // refusal leads it to recognise its own mark, take it as seen and send again, so no conflict
  // arises.
  titular('dos')
  expect(await edicion.vaciar()).toBe(true)
  expect([guardado.frase, guardado.resultado.menu_importado_at]).toEqual(['dos', '2027-01-01'])
})

test('nobody writes over what somebody else did, and neither version is lost', async () => {
  const guardado = new Guardado()
  const [una, otra] = [guardado.abrir(), guardado.abrir()]
  una.titular('de Ana')
  await una.edicion.vaciar()
  otra.titular('de Beto')
  expect(await otra.edicion.vaciar()).toBe(false)
  expect([guardado.frase, otra.edicion.leer().ajeno?.revision?.marca.tagline]).toEqual(['de Ana', 'de Ana'])
  // As long as the other one cannot be kept, nothing takes its place.
  await expect(otra.edicion.resolver('propio', () => Promise.reject(new Error('no')))).rejects.toThrow('no')
  // The failed `apartar` left the conflict standing, so the save throws before it reaches the
  // backend.
  expect([await otra.edicion.vaciar(), guardado.frase]).toEqual([false, 'de Ana'])
  const apartar = vi.fn(async () => {})
  const suya = await otra.edicion.resolver('propio', apartar)
  // The version that was not chosen is returned, and `apartar` has received the other person's
  // first and the own one second.
  expect([suya.marca.tagline, apartar.mock.calls]).toEqual([
    'de Ana',
    [[suya], [otra.edicion.leer().revision]],
  ])
  await otra.edicion.vaciar()
  expect(guardado.frase).toBe('de Beto')

  // This edition still holds the mark of its first save, but the store now has Beto's, so the
  // conflict turns round.
  una.titular('de Ana otra vez')
  await una.edicion.vaciar()
  expect((await una.edicion.resolver('ajeno', apartar)).marca.tagline).toBe('de Ana otra vez')
  expect(una.edicion.leer().revision.marca.tagline).toBe('de Beto')
})

test('what a page left unsaved goes on in the next one, and asks where somebody else was there', async () => {
  const guardado = new Guardado()
  const una = guardado.abrir()
  una.titular('uno')
  guardado.pierdeRespuesta = true
  await una.edicion.vaciar()
  una.titular('dos')
  const copia = structuredClone(una.edicion.sinGuardar)
  if (!copia) throw new Error('Nothing was left')

  const siguiente = guardado.abrir()
  // The copy's marks include that of the save whose answer got lost. It is the stored one, so
  // 'dos' goes on without a question.
  siguiente.edicion.retomar(copia)
  expect(await siguiente.edicion.vaciar()).toBe(true)
  expect([guardado.frase, siguiente.edicion.sinGuardar]).toEqual(['dos', null])

  // Opened before Beto's save, so the mark it leaves behind is outdated. `vieja` opens on the
  // newer store, but `retomar` puts that old mark back and the save is refused instead of covering
  // 'de Beto'.
  const tarde = guardado.abrir()
  siguiente.titular('de Beto')
  await siguiente.edicion.vaciar()
  tarde.titular('de Ana')
  const vieja = guardado.abrir()
  vieja.edicion.retomar(structuredClone(tarde.edicion.sinGuardar) ?? copia)
  expect(await vieja.edicion.vaciar()).toBe(false)
  expect(vieja.edicion.leer().ajeno?.revision?.marca.tagline).toBe('de Beto')
})

test('a section that was written anew keeps its place and stays hidden, and the former one can be had back', () => {
  const { edicion } = new Guardado().abrir()
  edicion.cambiar((antes) => ({
    ...antes,
    secciones: antes.secciones.map((una) => ({ ...una, visible: false })),
  }))
  // The new section comes with another id and as visible; neither may survive, since the id ties
  // it to its place and the owner had hidden it.
  const volver = edicion.ponerSeccion('hero-1', {
    id: 'x',
    tipo: 'hero',
    visible: true,
    datos: { titulo: 'Nuevo' },
  })
  expect(edicion.leer().revision.secciones).toEqual([
    { id: 'hero-1', tipo: 'hero', visible: false, datos: { titulo: 'Nuevo' } },
  ])
  volver()
  expect(edicion.leer().revision.secciones).toEqual([
    { id: 'hero-1', tipo: 'hero', visible: false, datos: {} },
  ])
})
