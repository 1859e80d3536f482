// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { AVISO_PAUSA_EN_LINEA } from '@/core/pedidos/estadoHorarioWeb.ts'
import { coberturaEntrega } from '@/ordering/checkout/coberturaEntrega.ts'
import { guardarInvitado, leerInvitadoGuardado } from '@/ordering/checkout/invitadoGuardado.ts'
import { metodoPagoElegido } from '@/ordering/checkout/opcionesPago.ts'
import { quienPide } from '@/ordering/checkout/quienPide.ts'
import { textoConfirmar } from '@/ordering/checkout/textoConfirmar.ts'
import { primerError, validarCheckout } from '@/ordering/checkout/validarCheckout.ts'

test.each([
  [{ hayUsuario: false }, 'invitado'],
  [{}, 'cliente'],
  [{ empresaPersonal: 'esta' }, 'personal'],
  // Without a number nobody could call him about his order.
  [{ empresaPersonal: 'otra' }, 'personal_otra'],
  [{ empresaPersonal: 'otra', conCelular: true }, 'cliente'],
] as const)('who has %j orders as %s', (sesion, quien) => {
  const nadie = { hayUsuario: true, empresaPersonal: null, empresaSitio: 'esta', conCelular: false }
  expect(quienPide({ ...nadie, ...sesion })).toBe(quien)
})

test.each([
  ['delivery', 'tarjeta_online', true, false, 'tarjeta_online'],
  ['delivery', 'tarjeta_online', true, true, 'efectivo'],
  ['pickup', 'tarjeta_online', false, false, 'sucursal'],
  ['pickup', 'efectivo', true, false, 'sucursal'],
] as const)('for %s %s (card %s, discount %s) means %s', (tipo, elegido, tarjetaEnLinea, hayPromo, valor) => {
  expect(metodoPagoElegido(tipo, elegido, { tarjetaEnLinea, hayPromo })).toBe(valor)
})

test('whoever brings an order is told how its customer likes to pay', () => {
  const contexto = { tarjetaEnLinea: true, hayPromo: false, preferida: 'tarjeta' }
  expect(metodoPagoElegido('delivery', 'tarjeta', contexto)).toBe('tarjeta')
  expect(metodoPagoElegido('delivery', 'efectivo', contexto)).toBe('efectivo')
  expect(metodoPagoElegido('pickup', 'tarjeta', contexto)).toBe('sucursal')
})

const zona = [
  { lat: 0, lng: 0 },
  { lat: 0, lng: 2 },
  { lat: 2, lng: 0 },
]
test.each([
  [{ tipo: 'pickup' }, 'no_aplica'],
  [{ zonas: [null, zona.slice(1)] }, 'sin_zonas'],
  [{ punto: null }, 'sin_ubicar'],
  [{}, 'dentro'],
  [{ punto: { lat: 3, lng: 3 } }, 'fuera'],
] as const)('a delivery with %j is %s', (cambios, cobertura) => {
  expect(
    coberturaEntrega({ tipo: 'delivery', punto: { lat: 0.5, lng: 0.5 }, zonas: [null, zona], ...cambios }),
  ).toBe(cobertura)
})

const formulario = {
  invitado: true,
  nombre: 'Ana',
  telefono: '+52 1 55 1234 5678',
  tipo: 'delivery',
  faltaElegirSucursal: true,
  direccion: 'Calle 5',
  cobertura: 'dentro',
  seRecoge: true,
  subtotal: 150,
  minimo: 150,
} as const
test.each([
  [{}, null],
  [{ nombre: ' A ' }, 'Escribe tu nombre'],
  [{ telefono: '123' }, 'a 10 dígitos'],
  [{ nombre: '', telefono: '', invitado: false }, null],
  [{ tipo: 'pickup', cobertura: 'no_aplica' }, 'Elige en qué sucursal'],
  [{ cobertura: 'sin_zonas', direccion: '' }, 'no tenemos entrega'],
  [{ cobertura: 'sin_ubicar', direccion: ' ' }, 'Escribe tu dirección'],
  [{ cobertura: 'sin_ubicar' }, 'No pudimos ubicar'],
  [{ cobertura: 'fuera' }, 'Elige recoger en sucursal o una dirección'],
  [{ cobertura: 'fuera', seRecoge: false }, 'Elige una dirección'],
  [{ subtotal: 119.9 }, 'El pedido mínimo a domicilio es $150; faltan $30.1.'],
] as const)('a form with %j says first: %s', (cambios, error) => {
  const primero = primerError(validarCheckout({ ...formulario, ...cambios }))
  if (error) expect(primero).toContain(error)
  else expect(primero).toBeNull()
})

const abierto = { open: true, label: 'Horario: 09:00–18:00' }
test.each([
  [{}, 'Confirmar pedido · $270.00'],
  [{ conTarjeta: true, registro: 'crear' }, 'Crear cuenta y pagar con tarjeta · $270.00'],
  [{ registro: 'mandarCodigo' }, 'Enviar código por SMS'],
  [{ cobertura: 'sin_zonas' }, 'Sin domicilio en línea · elige recoger'],
  [{ horario: { ...abierto, open: false }, cobertura: 'fuera' }, 'Cerrado · vuelve en el horario'],
  [{ horario: { open: false, label: AVISO_PAUSA_EN_LINEA } }, 'Pedidos en línea en pausa'],
] as const)('the last button with %j says "%s"', (cambios, texto) => {
  const pedido = {
    horario: abierto,
    cobertura: 'dentro',
    conTarjeta: false,
    total: 270,
    registro: 'no',
  } as const
  expect(textoConfirmar({ ...pedido, ...cambios })).toBe(texto)
})

test('a guest is remembered for three months', () => {
  guardarInvitado({ name: 'Ana', phone: '5512345678' })
  const enDias = (dias: number) => leerInvitadoGuardado(Date.now() + dias * 86_400_000)
  expect(enDias(89)).toEqual({ name: 'Ana', phone: '5512345678' })
  expect([enDias(91), enDias(0)]).toEqual([{}, {}])
})
