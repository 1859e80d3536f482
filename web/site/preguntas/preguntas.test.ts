/*
 * Checks the questions at three levels: the automatic ones built from branches, the wording of the
 * whole site under different ways of ordering, and the merging with the restaurant's own answers.
 * The second part sets a current company, which is shared state and has to be cleared again.
 */
import { expect, test } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { enlacesSitio } from '@/site/enlacesSitio.ts'
import { VALORES_NOSOTROS } from '@/site/informacion/valoresNosotros.ts'
import { preguntasAutomaticas } from '@/site/preguntas/preguntasAutomaticas.ts'
import { preguntasDelSitio } from '@/site/preguntas/preguntasDelSitio.ts'
import { seoDePagina } from '@/site/seo/seoDePagina.ts'
import { seoDeProducto } from '@/site/seo/seoDeProducto.ts'
import { seoDeSucursales } from '@/site/sucursales/seoDeSucursales.ts'

const ROMA = { slug: 'roma', ciudad: 'México', zona: 'Roma', direccion: 'Mezquite 214', horario: '24 horas' }
const CANCUN = { slug: 'cancun', ciudad: 'Cancún', zona: 'Cancún', direccion: 'Palma 3', horario: '9 a 23 h' }

test('what is answered follows from the branches', () => {
  const de = (...sucursales: (typeof ROMA)[]) => preguntasAutomaticas(sucursales, 'Comal', 'México', true)
  // Without branches, three answers remain: the first visit, the promotions and the ways to pay.
  expect(de()).toHaveLength(3)
  // A branch without hours adds two questions, not three. Only the last 26 characters are
  // compared, enough to tell the answers apart.
  expect(de({ ...ROMA, horario: '' }).map(({ a }) => a.slice(-26))).toEqual([
    ' en nuestra sucursal de Roma.'.slice(-26),
    'En Mezquite 214.',
    ...de().map(({ a }) => a.slice(-26)),
  ])
  expect(de(ROMA, CANCUN).slice(0, 3)).toEqual([
    {
      q: '¿Tienen servicio a domicilio?',
      a: expect.stringMatching(/recoger en nuestras sucursales de Roma y Cancún\.$/),
    },
    {
      q: '¿Dónde están ubicados?',
      a: 'Tenemos 2 sucursales: Roma (Mezquite 214); Cancún (Palma 3).',
    },
    { q: '¿Cuál es el horario de Comal?', a: 'Roma: 24 horas; Cancún: 9 a 23 h.' },
  ])
  // The city is named because the only branch is in México; above, Cancún kept it out.
  expect(de(ROMA)[0]?.q).toBe('¿Tienen servicio a domicilio en México?')
  // Two branches exist, so Roma is named although it alone has told its hours.
  expect(de(ROMA, { ...CANCUN, horario: '' })[2]?.a).toBe('Roma: 24 horas.')
  const sinDireccion = { ...ROMA, direccion: '' }
  expect(de(sinDireccion)[1]?.a).toBe('En Roma.')
  expect(de(sinDireccion, CANCUN)[1]?.a).toBe('Tenemos 2 sucursales: Roma; Cancún (Palma 3).')
})

test.each([
  [{ recoger: ['roma'] }, /domicilio|tarjeta|¿Tienen promociones|cashback/i, 'Por ahora no.'],
  [{ domicilio: ['roma'] }, /recoge|recógelo|tarjeta/i, 'lo llevamos a domicilio'],
  [{}, /domicilio|recoge|recógelo|en línea|este sitio|formas de pago/i, 'ven a visitarnos'],
])('a restaurant that takes orders by %j promises nothing else', (modos, falso, cierto) => {
  // Starts with nothing offered, and each row then switches on one way of ordering, or none.
  const ofrece = { domicilio: [], recoger: [], tarjeta: false, promociones: false, club: false, ...modos }
  fijarEmpresaActual({
    name: 'Comal',
    contact: {},
    ofrece: { ...ofrece, sucursales: false },
  } as unknown as Empresa)
  const rutas = ['/', '/menu', '/nosotros', '/contacto', '/club'] as const
  // Everything is joined into one text, so a false promise is found wherever it is made.
  const textos = JSON.stringify([
    preguntasAutomaticas([ROMA], 'Comal', '', false),
    ...rutas.map((ruta) => seoDePagina(ruta)),
    seoDeSucursales([ROMA]),
    seoDeProducto(null),
    VALORES_NOSOTROS,
  ])
  const enlaces = enlacesSitio().map(({ ruta }) => ruta)
  // Cleared before the assertions, so that a failing one does not leave this company to the next
  // test.
  fijarEmpresaActual(null)
  // `/promociones` stays among the links although promotions are off here, while `/club` is
  // absent.
  expect(enlaces).toEqual(['/', '/menu', '/promociones', '/nosotros', '/contacto'])
  // The question itself names delivery even where the answer is no, so its words are taken out
  // before looking for a promise.
  expect(textos.replace('servicio a domicilio?', '')).not.toMatch(falso)
  expect(textos).not.toContain('WhatsApp')
  expect(textos).toContain(cierto)
})

test('the restaurant’s own answers come first and stand for the automatic ones', () => {
  const automaticas = [
    { q: '¿Tienen promociones?', a: 'Sí.' },
    { q: '¿Dónde?', a: 'Aquí.' },
  ]
  // The first matches an automatic question despite its spaces and capitals; the second has no
  // answer and must not appear.
  const faq = [
    { q: ' ¿tienen PROMOCIONES? ', a: 'Los martes.' },
    { q: '¿Y sin respuesta?', a: '' },
  ]
  const leer = (contenido: Parameters<typeof preguntasDelSitio>[0]) =>
    preguntasDelSitio(contenido, automaticas).map(({ a }) => a)
  expect(leer({ faq })).toEqual(['Los martes.', 'Aquí.'])
  expect(leer({ faq, faq_auto: false })).toEqual(['Los martes.'])
  // With no answers of its own, the restaurant still gets the automatic ones, even though they are
  // switched off.
  expect(leer({ faq: [], faq_auto: false })).toEqual(['Sí.', 'Aquí.'])
})
