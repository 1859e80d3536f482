// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode, SubmitEvent } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { intercambiar, ponerCampo } from '@/builder/textos/edicionTextos.ts'
import { useTextosSitio } from '@/builder/textos/useTextosSitio.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { confirmar } from '@/ui/confirmar.tsx'
import { puedePerderse } from '@/ui/usePreguntarAlSalir.ts'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'

// Takes the place of the dialog for the hook as well. Until a test gives it an answer it returns
// undefined, which the hook takes as a refusal.
vi.mock('@/ui/confirmar.tsx', () => ({ confirmar: vi.fn() }))
// The calls and answers of `confirmar` are not cleared here, so the later tests that need a fresh
// one reset it themselves.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

test('a text that is written and deleted again leaves nothing to save', () => {
  // Three starting points: `hero.title` is stored with text, `about.title` is stored but empty,
  // and `seo` is not stored at all.
  const guardado: ContenidoEmpresa = { hero: { title: 'Tacos' }, about: { title: '' } }
  const escribir = (
    textos: ContenidoEmpresa,
    ...[parte, campo, valor]: ['hero' | 'seo' | 'about', 'title', string]
  ) => ponerCampo(textos, guardado, parte, campo, valor)
  const escrito = escribir(
    escribir(escribir(guardado, 'seo', 'title', 'x'), 'hero', 'title', ''),
    'about',
    'title',
    'x',
  )
  // The emptied `hero.title` remains as `''`, because something was stored there and its removal
  // is a change to save.
  expect(escrito).toEqual({ hero: { title: '' }, about: { title: 'x' }, seo: { title: 'x' } })
  const borrado = escribir(
    escribir(escribir(escrito, 'seo', 'title', ''), 'hero', 'title', 'Tacos'),
    'about',
    'title',
    '',
  )
  // Compared as strings because `toEqual` overlooks keys whose value is undefined. This way `seo`
  // has to be gone entirely, while the empty `about.title` that was stored has to remain; the
  // order of the keys counts too.
  expect(JSON.stringify(borrado)).toBe(JSON.stringify(guardado))
  // From place 1, `b` and `c` change places. In a list of one, place 0 has nothing after it, and
  // for place -1 the slice holds a single entry, so both give back an unchanged copy.
  expect([intercambiar(['a', 'b', 'c'], 1), intercambiar(['a'], 0), intercambiar(['a'], -1)]).toEqual([
    ['a', 'c', 'b'],
    ['a'],
    ['a'],
  ])
})

/**
 * Each render of the wrapper makes a new client, so no cached reading passes from one test to
 * another.
 */
const proveedor = ({ children }: { readonly children: ReactNode }) => (
  <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
)

test('saving keeps what others have written since, and asks before it takes the place of the same text', async () => {
  // Plays the stored document. The test assigns it to act as somebody else writing, and the
  // handler for the update assigns it when the hook saves.
  let guardado: ContenidoEmpresa = { hero: { title: 'Tacos' }, sitio: { version: 1 } }
  fingirBackend({
    company_content: () => [{ content: guardado }],
    update_company_content: ({ cuerpo }) => {
      guardado = (cuerpo as { readonly p_content: ContenidoEmpresa }).p_content
      return guardado
    },
  })
  // The content given to the hook keeps its first values throughout, so what others write reaches
  // it only by the reading done while saving.
  const { result } = renderHook(
    () => useTextosSitio('e1', { hero: { title: 'Tacos' }, sitio: { version: 1 } }),
    {
      wrapper: proveedor,
    },
  )
  // `preventDefault` is all that `guardar` uses of the event.
  const guardar = () => act(() => result.current.guardar({ preventDefault() {} } as SubmitEvent))

  act(() => result.current.edicion.ponerCampo('hero', 'title', 'Tacos de barrio'))
  // Others add questions and publish a new design after the form was read. Neither was touched
  // here, so the save has to carry both along without asking.
  guardado = { ...guardado, faq: [{ q: '¿Abren?', a: 'Sí' }], sitio: { version: 2 } }
  await guardar()
  expect(guardado).toEqual({
    hero: { title: 'Tacos de barrio' },
    faq: [{ q: '¿Abren?', a: 'Sí' }],
    sitio: { version: 2 },
  })
  expect(confirmar).not.toHaveBeenCalled()
  expect(result.current.hayCambios).toBe(false)

  act(() => result.current.edicion.ponerCampo('hero', 'title', 'Mis tacos'))
  // Now all three differ: `Tacos de barrio` was the last text saved, `Mis tacos` is typed here and
  // `Sus tacos` is stored. That is what `partesEnDisputa` counts as a dispute, reported under the
  // part's visible name.
  guardado = { ...guardado, hero: { title: 'Sus tacos' } }
  vi.mocked(confirmar).mockResolvedValueOnce(false)
  await guardar()
  expect(vi.mocked(confirmar).mock.lastCall?.[0].lista).toEqual(['Inicio'])
  // After a refusal nothing has been written, and the typed text is still in the form for another
  // try.
  expect(guardado.hero?.title).toBe('Sus tacos')
  expect(result.current.edicion.textos.hero?.title).toBe('Mis tacos')
  vi.mocked(confirmar).mockResolvedValueOnce(true)
  await guardar()
  await waitFor(() => expect(guardado.hero?.title).toBe('Mis tacos'))
})

test('another text of the same part is kept, and the same text asked for, also once the page has read what others wrote', async () => {
  let guardado: ContenidoEmpresa = { about: { title: 'La casa', body: 'Vieja' } }
  fingirBackend({
    company_content: () => [{ content: guardado }],
    update_company_content: ({ cuerpo }) => {
      guardado = (cuerpo as { readonly p_content: ContenidoEmpresa }).p_content
      return guardado
    },
  })
  const { result, rerender } = renderHook(({ leido }) => useTextosSitio('e1', leido), {
    wrapper: proveedor,
    initialProps: { leido: guardado },
  })
  const guardar = () => act(() => result.current.guardar({ preventDefault() {} } as SubmitEvent))
  // Forgets the calls of the test before, and refuses by default: a question that should not come
  // up would also keep the save below from happening.
  vi.mocked(confirmar).mockReset().mockResolvedValue(false)

  act(() => result.current.edicion.ponerCampo('about', 'title', 'Mi casa'))
  // Somebody else changes `body` while `title` is edited here. The comparison goes field by field,
  // so sharing a part is no dispute.
  guardado = { about: { title: 'La casa', body: 'Una tarde entera de historia' } }
  rerender({ leido: guardado })
  await guardar()
  expect(confirmar).not.toHaveBeenCalled()
  expect(guardado).toEqual({ about: { title: 'Mi casa', body: 'Una tarde entera de historia' } })

  act(() => result.current.edicion.ponerCampo('about', 'body', 'Corta'))
  guardado = { about: { title: 'Mi casa', body: 'Otra tarde de historia' } }
  // The page reads the other text before the save. The hook must go on comparing with the body as
  // it was when the edit began; taken from this new reading, the base would equal what is stored
  // and the dispute would go unnoticed.
  rerender({ leido: guardado })
  expect(result.current.edicion.textos.about?.body).toBe('Corta')
  await guardar()
  expect(vi.mocked(confirmar).mock.lastCall?.[0].lista).toEqual(['Nosotros'])
  expect(guardado.about?.body).toBe('Otra tarde de historia')
  act(() => result.current.descartar())
  // Letting go leads to the texts as last read, with the other person's body, not to those from
  // before the edit.
  expect([result.current.edicion.textos, result.current.hayCambios]).toEqual([guardado, false])
})

test('what was typed is there when the form opens again, among what others wrote, until a person lets it go', async () => {
  // Uses a company of its own, `e2`: the unsaved copies are kept under a key made from the
  // company, so those of the tests above do not turn up here.
  const abrir = (leido: ContenidoEmpresa) =>
    renderHook(
      () => {
        const textos = useTextosSitio('e2', leido)
        // As the bar does below them.
        usePreguntarPorCambios(textos.hayCambios, { descartar: textos.descartar })
        return textos
      },
      { wrapper: proveedor },
    )
  const escribir = (formulario: ReturnType<typeof abrir>, texto: string) =>
    act(() => formulario.result.current.edicion.ponerCampo('about', 'body', texto))
  // Opens the form anew and notes its texts right away, before anything is typed, so whatever
  // differs from `leido` was recovered.
  const alVolver = (leido: ContenidoEmpresa) => {
    const formulario = abrir(leido)
    const { edicion, hayCambios } = formulario.result.current
    return { formulario, textos: edicion.textos, hayCambios }
  }
  const suyo = { about: { title: 'Otra casa', body: 'Vieja' } }

  // A phone ends the page without a word.
  escribir(abrir({ about: { title: 'La casa', body: 'Vieja' } }), 'Una tarde entera')
  // The first form is still mounted at this point, so this event alone has to make it leave its
  // copy.
  window.dispatchEvent(new Event('pagehide'))
  const { formulario, ...recuperado } = alVolver(suyo)
  // The title comes from what others stored and the body from the recovered edit: only the field
  // that was changed here is laid over the new reading.
  const mezcla = { about: { title: 'Otra casa', body: 'Una tarde entera' } }
  expect(recuperado).toEqual({ textos: mezcla, hayCambios: true })

  // A link elsewhere does not ask.
  formulario.unmount()
  // Opened after an unmount without any discarding, so the recovered text must have been left
  // behind a second time.
  const otra = alVolver(suyo)
  expect(otra.textos).toEqual(mezcla)
  vi.mocked(confirmar).mockReset().mockResolvedValue(true)
  // Here the person agrees to lose the changes. After that the same reading opens clean, without
  // the typed body.
  expect(await puedePerderse()).toBe(true)
  otra.formulario.unmount()
  expect(alVolver(suyo)).toMatchObject({ textos: suyo, hayCambios: false })
})
