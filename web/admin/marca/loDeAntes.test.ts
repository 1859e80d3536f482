import { expect, test } from 'vitest'
import { promesasRotas } from '@/admin/canales/promesasDelSitio.ts'
import { type Cambio, diceLoDeAntes } from '@/admin/marca/loDeAntes.ts'

test.each<[texto: string, cambio: Cambio, dice: boolean]>([
  ['Llámanos al (55) 1234-5678 y aparta tu mesa.', ['+52 1 55 1234 5678', '5599998888'], true],
  ['Llámanos al 55 1234 5678.', ['5512345678', '+52 55 1234 5678'], false],
  ['Orizaba 10, entre Puebla y Sinaloa', ['Orizaba 10', 'Colima 5'], true],
  // Written out in full, the address is the same.
  ['Estamos en Orizaba 10, Roma Norte', ['Orizaba 10', 'Orizaba 10, Roma Norte'], false],
  ['Fonda Lupita, desde 1985', [' fonda lupita ', ''], true],
  ['Lo que sea', ['', 'Fonda'], false],
])('%s', (texto, cambio, dice) => {
  expect(diceLoDeAntes(texto, cambio)).toBe(dice)
})

test('whoever stops the last way of ordering online promises none of them any more', () => {
  const textos = ['¿Puedo pedir en línea?', 'Te lo llevamos', 'Pasa cuando esté listo']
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
