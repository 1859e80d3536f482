/*
 * Checks that the module list and its groups fit together, and that the support and installer
 * texts follow the build's settings. `instaladorCaja.ts` reads its setting while it loads, so
 * these tests stub first and import afterwards.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { GRUPOS_MODULOS, MODULOS_PLATAFORMA } from '@/platform/marketing/contenido/modulosPlataforma.ts'

// Forgets loaded modules, so the next import runs them afresh. Vitest calls the returned function
// after each test.
beforeEach(() => {
  vi.resetModules()
  return () => vi.unstubAllEnvs()
})

// Comparing the sets both ways also catches a group that no module belongs to.
test('each module has an anchor of its own and stands in one of the groups', () => {
  expect(new Set(MODULOS_PLATAFORMA.map(({ id }) => id)).size).toBe(MODULOS_PLATAFORMA.length)
  expect(new Set(MODULOS_PLATAFORMA.map(({ grupo }) => grupo))).toEqual(
    new Set(GRUPOS_MODULOS.map(({ id }) => id)),
  )
})

// An empty number must drop WhatsApp from the answer and give a null link; a written one loses its
// plus and spaces.
test.each([
  ['', 'Escríbenos a hola@tavrix.test y te ayudamos en español.', null],
  [
    '+52 55 1234 5678',
    'Escríbenos a hola@tavrix.test o por WhatsApp y te ayudamos en español.',
    'https://wa.me/525512345678?text=%C2%A1Hola!',
  ],
])('with the number "%s" the support is reached as the site says', async (numero, respuesta, chat) => {
  vi.stubEnv('VITE_SOPORTE_EMAIL', 'hola@tavrix.test')
  vi.stubEnv('VITE_SOPORTE_WHATSAPP', numero)
  const { PREGUNTAS_INICIO } = await import('@/platform/marketing/contenido/preguntasPlataforma.ts')
  const { enlaceChatSoporte } = await import('@/platform/marketing/contenido/enlacesSoporte.ts')
  expect(PREGUNTAS_INICIO.at(-1)?.respuesta).toBe(respuesta)
  expect(enlaceChatSoporte('¡Hola!')).toBe(chat)
})

test('the site offers the installer that was there when it was built', async () => {
  const leer = () => import('@/platform/marketing/contenido/instaladorCaja.ts')
  vi.stubEnv('VITE_INSTALADOR_CAJA', '')
  expect(await leer()).toMatchObject({ INSTALADOR_CAJA: null, URL_INSTALADOR: null, MB_INSTALADOR: null })
  vi.resetModules()
  vi.stubEnv(
    'VITE_INSTALADOR_CAJA',
    '{"version":"1.0.2","archivo":"Tavrix-Caja-Setup-1.0.2.exe","bytes":125116243,"sha256":"ab"}',
  )
  // 125,116,243 / 1,048,576 is about 119.3, rounded to 119.
  expect(await leer()).toMatchObject({
    URL_INSTALADOR: '/descargas/Tavrix-Caja-Setup-1.0.2.exe',
    MB_INSTALADOR: 119,
  })
})
