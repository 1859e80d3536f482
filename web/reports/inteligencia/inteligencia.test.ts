import { expect, test } from 'vitest'
import type { VentasPeriodo } from '@/finance/ventas/VentasPeriodo.ts'
import type { Clientela } from '@/reports/inteligencia/Clientela.ts'
import { calcularIndicadores } from '@/reports/inteligencia/calcularIndicadores.ts'
import { parteDelEmbudo } from '@/reports/inteligencia/EmbudoSitio.tsx'
import { patronPromocion } from '@/reports/inteligencia/patronPromocion.ts'
import { tendencia } from '@/reports/inteligencia/tendencia.ts'

const dia = (branch_id: string, fecha: string, venta: number, pedidos: number) => ({
  branch_id,
  dia: fecha,
  venta,
  pedidos,
  cuentas: pedidos,
  propinas: 50,
  envios: 0,
  cuentas_abiertas: 0,
  por_cobrar: 0,
  promo: false,
})
const canal = (branch_id: string, nombre: 'web' | 'mesa' | 'bot', venta: number, pedidos: number) => ({
  branch_id,
  canal: nombre,
  venta,
  pedidos,
  por_cobrar: 0,
})
const NADA: VentasPeriodo = { dias: [], horas: [], metodos: [], canales: [] }
const clientela: Clientela = {
  clientes: 4,
  nuevos: 1,
  clientes_antes: 8,
  identificados: 5,
  pedidos_caja: 8,
  identificados_caja: 3,
  descuentos: [
    { motivo: '2 x 1 martes', venta: 300, montos: [60, 40] },
    { motivo: ' Cortesía gerente ', venta: 0, montos: [90, 10] },
    { motivo: 'Cumpleaños', venta: 5, montos: [50] },
  ],
  promociones: [{ nombre: 'Combo', pedidos: 79, descuento: 790, venta: 9000 }],
  sin_cobertura: 2,
  calificaciones: 0,
  calificacion: null,
}

test('a period is told against the one before, all branches together', () => {
  const ventas = {
    ...NADA,
    // On the last day nobody has paid yet.
    dias: [
      dia('a', '2026-02-14', 300.4, 3),
      dia('b', '2026-02-14', 99.2, 2),
      dia('a', '2026-02-15', 600, 5),
      dia('a', '2026-02-16', 0, 0),
    ],
    canales: [
      canal('a', 'web', 100, 2),
      canal('a', 'mesa', 800, 7),
      canal('b', 'mesa', 99.6, 1),
      canal('b', 'bot', 0, 0),
    ],
  }
  const cifras = calcularIndicadores({ ventas, antes: NADA, clientela })
  expect(cifras).toMatchObject({
    ventasPct: 100,
    pedidosCur: 10,
    clientesPct: -50,
    dailyRaw: [
      { d: '2026-02-14', v: 400, n: 5 },
      { d: '2026-02-15', v: 600, n: 5 },
    ],
    channels: [
      { canal: 'mesa', ventas: 900, count: 8 },
      { canal: 'web', ventas: 100, count: 2 },
    ],
    recurrentes: 3,
    repeatRate: 75,
    identificadosPct: 50,
    promos: [
      { reason: 'Combo', pedidos: 79, descuento: 790, ventas: 9000 },
      { reason: '2 x 1 martes', pedidos: 2, descuento: 100, ventas: 300 },
    ],
    cortesias: {
      pedidos: 3,
      descuento: 150,
      detalle: [
        { motivo: 'Cortesía gerente', descuento: 90 },
        { motivo: 'Cumpleaños', descuento: 50 },
        { motivo: 'Cortesía gerente', descuento: 10 },
      ],
    },
  })
  expect(calcularIndicadores({ ventas: NADA, antes: NADA, clientela })).toMatchObject({
    ventasPct: 0,
    ticketCur: 0,
    identificadosPct: 0,
  })
})

test.each([
  ['2 x 1 martes', true],
  ['3×2', true],
  ['Cupón BIENVENIDA', true],
  ['CUPON10', true],
  ['Saldo de lealtad', true],
  ['Cortesía gerente', false],
  ['Descuento 10 %', false],
])('"%s" is a promotion: %s', (motivo, es) => {
  expect(patronPromocion.test(motivo)).toBe(es)
})

test('long periods are told by months, short ones by days with their weekday', () => {
  const dias = [
    { d: '2026-02-27', v: 5, n: 1, promo: false },
    { d: '2026-02-28', v: 7, n: 1, promo: false },
    { d: '2026-03-02', v: 9, n: 1, promo: false },
  ]
  expect(tendencia(dias, 365)).toEqual([
    { etiqueta: 'feb', valores: [12] },
    { etiqueta: 'mar', valores: [9] },
  ])
  expect(tendencia(dias, 90)[0]).toEqual({ etiqueta: '27 feb', nota: 'Vie', valores: [5] })
})

test('a small share of the visits has a decimal', () => {
  expect([parteDelEmbudo(3, 40), parteDelEmbudo(5, 40), parteDelEmbudo(0, 0)]).toEqual(['7.5%', '13%', '—'])
})
