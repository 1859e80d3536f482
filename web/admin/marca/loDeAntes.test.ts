/*
 * Checks what is used to find texts and branches that still say something the restaurant has
 * changed: an old name, address or number, or a way of ordering that it has stopped offering.
 */
import { expect, test } from 'vitest'
import { promesasRotas } from '@/admin/canales/promesasDelSitio.ts'
import { type Cambio, diceLoDeAntes, quienDaElNumeroDejado } from '@/admin/marca/loDeAntes.ts'

// Each change reads from old to new. In the "El Rey" case the new name is part of the old one, so
// the longer is cut out of the text first; nothing of "El Rey" is left, and the text counts as
// outdated.
test.each<[texto: string, cambio: Cambio, dice: boolean]>([
  ['Llámanos al (55) 1234-5678 y aparta tu mesa.', ['+52 1 55 1234 5678', '5599998888'], true],
  ['Llámanos al 55 1234 5678.', ['5512345678', '+52 55 1234 5678'], false],
  ['Orizaba 10, entre Puebla y Sinaloa', ['Orizaba 10', 'Colima 5'], true],
  // Written out in full, the address is the same.
  ['Estamos en Orizaba 10, Roma Norte', ['Orizaba 10', 'Orizaba 10, Roma Norte'], false],
  ['Fonda Lupita, desde 1985', [' fonda lupita ', ''], true],
  ['Lo que sea', ['', 'Fonda'], false],
  ['Así es Pozolería El Rey', ['Pozolería El Rey', 'El Rey'], true],
  ['Solo, en pareja o con toda la familia', ['Sol', 'Luna'], false],
])('%s', (texto, cambio, dice) => {
  expect(diceLoDeAntes(texto, cambio)).toBe(dice)
})

test('a branch that gives an abandoned number as another kind is asked about, and none that has the new one', () => {
  const [viejo, nuevo] = ['5512345678', '5599998888']
  // The old number counts as a branch's phone, but not as its WhatsApp: there it stood in the
  // field that changed, which is taken to have followed already.
  const da = (phone: string | null, whatsapp: string | null) =>
    quienDaElNumeroDejado([{ phone, whatsapp }], { whatsapp: viejo }, { whatsapp: nuevo })?.numero
  expect([da('55 1234 5678', viejo), da(null, viejo), da('5500000000', null)]).toEqual([
    viejo,
    undefined,
    undefined,
  ])
  const sucursal = { phone: viejo, whatsapp: null }
  // With no new phone there was nothing to follow, so the same field counts here.
  expect(quienDaElNumeroDejado([sucursal], { phone: viejo }, {})?.numero).toBe(viejo)
  // The restaurant still has it.
  expect(quienDaElNumeroDejado([sucursal], { phone: viejo, whatsapp: viejo }, { whatsapp: viejo })).toBe(
    undefined,
  )
})

test('whoever stops the last way of ordering online promises none of them any more', () => {
  const textos = ['¿Puedo pedir en línea?', 'Te lo llevamos', 'Pasa cuando esté listo']
  // "d" stands for delivery and "r" for pickup. From "r" to none, the texts on ordering online and
  // on pickup are broken, but not the one on delivery, which was not on offer before either.
  const rotas = (antes: string, ahora: string) => {
    const modos = (cuales: string) => ({ domicilio: cuales.includes('d'), recoger: cuales.includes('r') })
    return textos.filter(promesasRotas(modos(antes), modos(ahora)).laDice)
  }
  expect([rotas('dr', 'r'), rotas('r', ''), rotas('dr', ''), rotas('dr', 'dr')]).toEqual([
    [textos[1]],
    [textos[0], textos[2]],
    textos,
    [],
  ])
})
