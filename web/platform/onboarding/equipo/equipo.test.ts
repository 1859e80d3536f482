/*
 * Follows an invitation to the team through its life with plain data and no backend: password
 * drawn, draft stored and restored, missing fields named, outcome of the account merged in, access
 * put into words and into a chat link. The lists are built by hand, so the tests don't depend on
 * one another or on their order.
 */
import { expect, test } from 'vitest'
import { generarContrasena } from '@/platform/onboarding/equipo/generarContrasena.ts'
import {
  conResultado,
  estaLista,
  faltaEnEquipo,
  type Invitacion,
  invitacionesSinContrasena,
  nuevaInvitacion,
  restaurarInvitaciones,
} from '@/platform/onboarding/equipo/Invitacion.ts'
import { enlaceWhatsAppAcceso, mensajeAcceso } from '@/platform/onboarding/equipo/mensajeAcceso.ts'

/**
 * The overrides come last, so a test spells out just the fields that it is about.
 */
const persona = (datos: Partial<Invitacion> = {}): Invitacion => ({ ...nuevaInvitacion(), ...datos })

test('passwords can be read from a note, and are never the same', () => {
  const muchas = Array.from({ length: 500 }, generarContrasena)
  // The alphabet has 56 characters, so ten of them allow about 3 × 10^17 passwords; a repeat among
  // 500 would mean that the generator is broken, not bad luck.
  expect(new Set(muchas).size).toBe(500)
  expect(muchas.filter((una) => !/^[A-HJ-NP-Za-km-np-z2-9]{10}$/.test(una))).toEqual([])
})

test('a draft holds no password: who was added has none any more, all others get a new one', () => {
  const lista = [persona({ full_name: 'Ana', estado: 'ok' }), persona({ full_name: 'Beto', estado: 'error' })]
  // Goes through JSON as a stored draft would, so both the key and the values of the passwords are
  // looked for in the text itself.
  const guardado = JSON.stringify(invitacionesSinContrasena(lista))
  expect(guardado).not.toMatch(/password/)
  for (const { password } of lista) expect(guardado).not.toContain(password)
  const [ana, beto] = restaurarInvitaciones(JSON.parse(guardado))
  expect(ana).toEqual({ ...lista[0], password: '' })
  expect(beto?.password).toHaveLength(10)
  // An empty draft still gives one blank row to write into.
  expect(restaurarInvitaciones([])).toMatchObject([{ full_name: '', role: 'cajero' }])
})

test('who is half written is named; who has neither name nor address does not count', () => {
  const ana = persona({ full_name: ' Ana ', email: 'ana@prueba.test' })
  // A failed person is ready to be sent again; one who was added is not, which keeps a second run
  // from making the account twice.
  expect(
    [ana, persona({ ...ana, estado: 'error' }), persona({ ...ana, estado: 'ok' })].map(estaLista),
  ).toEqual([true, true, false])
  expect(faltaEnEquipo([ana, persona()])).toBeNull()
  expect(faltaEnEquipo([ana, persona({ full_name: 'Beto ' }), persona({ email: ' c@prueba.test' })])).toBe(
    'Completa o quita: a Beto le falta el correo; a c@prueba.test le falta el nombre.',
  )
  expect(faltaEnEquipo([persona()])).toMatch(/^Escribe el nombre y el correo/)
  // Blank rows alone are refused above, but pass once somebody has been added.
  expect(faltaEnEquipo([persona({ ...ana, estado: 'ok' }), persona()])).toBeNull()
})

test('who was added keeps the access that was sent, whatever was typed meanwhile', () => {
  const enviada = persona({ full_name: 'Ana', password: 'enviada', estado: 'error', error: 'No' })
  const otra = persona()
  const lista = [{ ...enviada, full_name: 'Ana María', password: 'otra', telefono: '55' }, otra]
  const { error: _, ...limpia } = enviada
  // Success puts back the name and password that were sent, since the account was made with those;
  // the phone typed meanwhile stays and the old error goes.
  expect(conResultado(lista, enviada, null)).toEqual([{ ...limpia, telefono: '55', estado: 'ok' }, otra])
  expect(conResultado(lista, enviada, 'Usado')[0]).toMatchObject({ full_name: 'Ana María', error: 'Usado' })
})

test('an access says all that somebody needs to come in', () => {
  const datos = {
    restaurante: 'Café Niño',
    url: 'https://x/pos',
    correo: ' Ana@Prueba.test',
    password: 'abc',
  }
  // The address is trimmed and put in lower case just as useAgregarPersonas does for the account,
  // so the message shows what was registered.
  expect(mensajeAcceso({ ...datos, nombre: ' Ana ' }).split('\n')).toEqual([
    'Hola Ana, ya tienes acceso al punto de venta de Café Niño.',
    'Entra en: https://x/pos',
    'Correo: ana@prueba.test',
    'Contraseña: abc',
  ])
  expect(mensajeAcceso({ ...datos, nombre: ' ' })).toMatch(/^Hola, ya tienes/)
})

test('a chat opens with the text, where it is certain with whom', () => {
  expect(enlaceWhatsAppAcceso('55 1234 5678', 'á b', 'MX')).toBe('https://wa.me/525512345678?text=%C3%A1%20b')
  expect(enlaceWhatsAppAcceso('551234567', 'á b', 'MX')).toBeNull()
  // The same ten digits that get 52 in front for MX are refused for US.
  expect(enlaceWhatsAppAcceso('55 1234 5678', 'á b', 'US')).toBeNull()
  expect(enlaceWhatsAppAcceso('+1 415 555 0100', 'á b', 'US')).toMatch('/14155550100?')
})
