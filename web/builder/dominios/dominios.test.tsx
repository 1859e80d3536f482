// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { DominioSitio } from '@/builder/dominios/DominioSitio.ts'
import { pasosDominio, porConectar } from '@/builder/dominios/estadoDominio.ts'
import { useDominios } from '@/builder/dominios/useDominios.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { avisar } from '@/ui/avisos.tsx'

// The second test spies on avisar and the third also swaps the clock; undoing both here keeps one
// test from leaking into the next.
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/**
 * It has neither guia nor propiedad, so ownership falls back to verificado and each check starts
 * as not passed.
 */
const nuevo: DominioSitio = {
  host: 'www.tacos.mx',
  estado: 'pendiente',
  principal: false,
  verificado: false,
  dns: { tipo: 'CNAME', nombre: 'www', destino: 'tacos.tavrix.mx' },
}
/**
 * The root applies in each case built here, so raizLista depends on the third argument alone.
 */
const guia = (dns: boolean, sitio: boolean, raiz: boolean) => ({
  dns: { ok: dns },
  sitio,
  raiz: { aplica: true, ok: raiz, host: 'tacos.mx', http: raiz },
})

// The expected words are the steps in the order registros, sitio, raiz; the last value tells
// whether the domain is still polled. In the last row propiedad.verificada is false and outranks
// verificado, so the first step goes back to "actual", yet polling stops because porConectar does
// not look at ownership.
test.each<[string, Partial<DominioSitio>, string, boolean]>([
  ['just added', {}, 'actual pendiente pendiente', true],
  ['pointing here, but nobody’s yet', { guia: guia(true, false, false) }, 'actual pendiente pendiente', true],
  ['proved', { guia: guia(true, false, false), verificado: true }, 'listo esperando pendiente', true],
  ['open', { guia: guia(true, true, false), verificado: true, estado: 'activo' }, 'listo listo actual', true],
  ['whole', { guia: guia(true, true, true), verificado: true, estado: 'activo' }, 'listo listo listo', false],
  [
    'whose proof is told apart',
    { guia: guia(true, true, true), verificado: true, propiedad: { verificada: false }, estado: 'activo' },
    'actual pendiente pendiente',
    false,
  ],
])('a domain %s', (_caso, cambios, pasos, seRevisa) => {
  const dominio = { ...nuevo, ...cambios }
  expect(Object.values(pasosDominio(dominio)).join(' ')).toBe(pasos)
  expect(porConectar([dominio])).toEqual(seRevisa ? ['www.tacos.mx'] : [])
})

test('proof that is not seen yet is told as such, and a new domain begins without it', async () => {
  const error = vi.spyOn(avisar, 'error').mockImplementation(() => {})
  const registro = { tipo: 'TXT', nombre: '_tavrix.www', valor: 'x', nombre_completo: '_tavrix.www.tacos.mx' }
  fingirBackend({
    'dominio-propio': ({ cuerpo }) => {
      const { accion, host } = cuerpo as { accion: string; host: string }
      if (accion === 'listar') return { configurado: true, dominios: [] }
      // The refusal carries a reto with its registro; without a registro ErrorDominio would drop
      // the reto and the hook would have nothing to remember.
      return Response.json({ error: 'Es de otra cuenta', reto: { host, registro } }, { status: 409 })
    },
  })
  const { result } = renderHook(useDominios)
  await waitFor(() => expect(result.current.cargando).toBe(false))
  const agregar = () => act(() => result.current.correr({ accion: 'agregar', host: nuevo.host }, 'agregar'))
  const dicho = () => error.mock.lastCall?.[0]
  expect([await agregar(), dicho()]).toEqual([false, 'Es de otra cuenta'])
  expect(result.current.reto?.registro).toEqual(registro)
  // The same host is refused again while its reto is remembered, so the hook replaces the server's
  // words with the hint to wait.
  await agregar()
  expect(dicho()).toMatch(/^Aún no vemos tu registro TXT/)
  // Both calls share one act, so no render comes between them. The message is the first one again
  // only because olvidarReto clears the ref at once, not just the state.
  await act(async () => {
    result.current.olvidarReto()
    await result.current.correr({ accion: 'agregar', host: nuevo.host }, 'agregar')
  })
  expect(dicho()).toBe('Es de otra cuenta')
})

test('a look that began before a domain was disconnected does not bring it back', async () => {
  // The fake clock must be in place before the hook starts its interval. It also advances with
  // real time, so that waitFor can go on polling.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  vi.spyOn(avisar, 'exito').mockImplementation(() => {})
  const con = { configurado: true, dominios: [nuevo] }
  // Resolved by hand, so the answer to the look can be held back until the removal is over.
  const tardia = Promise.withResolvers<typeof con>()
  const pedidas: string[] = []
  fingirBackend({
    'dominio-propio': ({ cuerpo }) => {
      const { accion } = cuerpo as { accion: string }
      pedidas.push(accion)
      if (accion === 'revisar') return tardia.promise
      return accion === 'quitar' ? { configurado: true, dominios: [] } : con
    },
  })
  const { result } = renderHook(useDominios)
  await waitFor(() => expect(result.current.lista).toEqual(con))
  // One full polling interval passes, which sends exactly one look for the single unfinished
  // domain.
  await act(() => vi.advanceTimersByTimeAsync(15_000))
  expect(pedidas).toEqual(['listar', 'revisar'])
  await act(() => result.current.correr({ accion: 'quitar', host: nuevo.host }, 'quitar'))
  // The late answer still lists the domain. The removal has raised the hook's count of acts since
  // the look began, so the answer is dropped.
  await act(async () => {
    tardia.resolve(con)
    await vi.advanceTimersByTimeAsync(100)
  })
  expect(result.current.lista?.dominios).toEqual([])
})
