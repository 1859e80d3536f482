import { expect, test } from 'vitest'
import { type ResultadosPeriodo, resultadosGuardados } from '@/finance/resultados/ResultadosPeriodo.ts'
import { puntoEquilibrioDiario } from '@/reports/panel/equilibrio.ts'
import { elegirCorte } from '@/reports/panel/leerCorte.ts'
import { type Arranque, pasosArranque } from '@/reports/panel/pasosArranque.ts'
import { pendientesDeOtras } from '@/reports/panel/pendientesDeOtras.ts'
import { type LoPendiente, pendientesInicio } from '@/reports/panel/pendientesInicio.ts'

const NADA: LoPendiente = {
  diferencias: 0,
  servicios: 0,
  estorbos: [],
  corte: null,
  cajasDeAyer: 0,
  cajasSinCajero: 0,
  mesSinCajero: null,
  pedidosDeAyer: 0,
  mesDePedidos: null,
  gastos: 0,
  todosPorWhatsApp: true,
  mesDeGastos: null,
  cargos: 0,
  mesDeCargos: null,
  problemas: 0,
  checklistsVencidos: 0,
  checklistsPorAprobar: 0,
}
const textos = (hay: Partial<LoPendiente>) => pendientesInicio({ ...NADA, ...hay }).map(({ texto }) => texto)

test('alerts come in their order, in the singular and the plural', () => {
  const corte = { discrepancy: -120.5, closed_at: '2026-12-21T20:00:00Z', esUltimo: true }
  expect(textos({})).toEqual([])
  expect(
    textos({
      diferencias: 1,
      corte,
      cajasDeAyer: 2,
      pedidosDeAyer: 1,
      gastos: 3,
      cargos: 1,
      problemas: 2,
      checklistsVencidos: 1,
      checklistsPorAprobar: 2,
    }),
  ).toEqual([
    '1 diferencia de caja por revisar',
    'Último corte (21 de dic) con faltante de $121',
    'Hay una caja abierta desde otro día',
    '1 pedido de días anteriores sin cerrar',
    '3 gastos por WhatsApp por revisar',
    '1 cargo de la tarjeta sin gasto registrado',
    '2 problemas reportados en checklists desde ayer',
    '1 checklist vencido',
    '2 checklists por aprobar',
  ])
  expect(textos({ corte: { ...corte, discrepancy: -49.99 } })).toEqual([])
  expect(textos({ corte: { ...corte, discrepancy: 50 } })).toEqual([
    'Último corte (21 de dic) con sobrante de $50',
  ])
})

test('what a till lacked is told although another one has closed since', () => {
  const cierre = (discrepancy: number, closed_at: string) => ({ discrepancy, closed_at })
  const deAyer = [cierre(0, '2026-12-22T05:30:00Z'), cierre(-2000, '2026-12-21T23:00:00Z')]
  const corte = elegirCorte([...deAyer, cierre(-5000, '2026-12-21T05:30:00Z')])
  expect(textos({ corte })).toEqual(['Un corte (21 de dic) con faltante de $2,000'])
  expect(elegirCorte([])).toBeNull()
})

test('an alert leads to the month of what it is about', () => {
  const hay = { gastos: 1, mesDeGastos: '2026-12', cargos: 1, mesDeCargos: '2026-11' }
  expect(pendientesInicio({ ...NADA, ...hay }).map(({ path }) => path)).toEqual([
    '/pos/contabilidad?tab=expenses&mes=2026-12',
    '/pos/contabilidad?tab=expenses&vista=tarjeta&mes=2026-11',
  ])
  // A closed branch has neither till nor people.
  const quedo = { ...NADA, pedidosDeAyer: 1, mesDePedidos: '2026-12', checklistsVencidos: 1 }
  expect([false, true].map((cerrada) => pendientesInicio(quedo, cerrada).map(({ path }) => path))).toEqual([
    ['/pos/caja', '/pos/checklists?tab=assignments'],
    ['/pos/reportes?tab=ventas&mes=2026-12'],
  ])
})

test('a new restaurant is told what is left to do', () => {
  const lista: Arranque = {
    cajas: 1,
    pedidos: 1,
    ubicada: true,
    conZona: true,
    conEnvios: true,
    platillos: 1,
    sinFoto: 0,
    conPagos: true,
  }
  const pasos = (hay: Partial<Arranque>) => pasosArranque({ ...lista, ...hay }).map(({ id }) => id)
  expect(pasos({})).toEqual([])
  expect(pasos({ cajas: 0, pedidos: 0, ubicada: false, platillos: 0, sinFoto: 0, conPagos: false })).toEqual([
    'arranque-caja',
    'arranque-pedido',
    'arranque-ubicacion',
    'arranque-menu',
    'arranque-pagos',
  ])
  expect(pasos({ conZona: false })).toEqual(['arranque-zona'])
  expect(pasos({ conZona: false, conEnvios: false })).toEqual([])
  expect(pasosArranque({ ...lista, sinFoto: 1 })[0]?.texto).toMatch(/^1 platillo sin foto: /)
})

test('the break-even covers fixed costs with what the variable ones leave of each sale', () => {
  const resultados = (mas: Partial<ResultadosPeriodo>) =>
    resultadosGuardados({
      dias: 10,
      venta: 10_000,
      // 4,000 for ingredients and fees, 2,000 paid of the fixed costs.
      utilidad_neta: 4000,
      nomina: 1500,
      fijos: 500,
      ...mas,
    })
  // The lines were written down today: the days before lack them.
  const deHoy = { nomina_proporcional: 200, fijos_proporcional: 100 }
  expect(puntoEquilibrioDiario(resultados({}), deHoy)).toBeCloseTo(500)
  expect(puntoEquilibrioDiario(resultados({ venta: 0 }), deHoy)).toBeNull()
  expect(puntoEquilibrioDiario(resultados({ utilidad_neta: -3000 }), deHoy)).toBeNull()
  expect(puntoEquilibrioDiario(resultados({ dias: 0 }), deHoy)).toBeNull()
  const sinCostos = { nomina_proporcional: 0, fijos_proporcional: 0 }
  expect(
    puntoEquilibrioDiario(resultados({ nomina: 0, fijos: 0, costos_centrales: 0 }), sinCostos),
  ).toBeNull()
})

test('the panel knows what waits in the other branches, and where nobody has said what delivery costs', () => {
  const envio = { web_enabled: false, delivery_enabled: true, envio_gratis: false }
  const hay = {
    urgentes: ['n'],
    demas: ['n', 's'],
    envios: [
      { ...envio, branch_id: 'c', delivery_fee: 35 },
      { ...envio, branch_id: 'n', delivery_fee: 0 },
      { ...envio, branch_id: 's', delivery_fee: 0, envio_gratis: true },
    ],
  }
  const sucursales = [
    { id: 'c', name: 'Centro', is_active: true },
    { id: 'n', name: 'Norte', is_active: true },
    { id: 's', name: 'Sur', is_active: true },
  ]
  const ver = (cambios: object = {}) =>
    pendientesDeOtras({ ...hay, ...cambios }, sucursales, { puedeCobrarEnvio: true }).map(
      ({ id, texto, urgente }) => [id, urgente, texto.split(',')[0]],
    )
  expect(ver()).toEqual([
    ['envio-n', false, 'Norte no cobra envío'],
    ['otra-n', true, '2 pendientes en Norte'],
    ['otra-s', false, '1 pendiente en Sur'],
  ])
  expect(ver({ urgentes: [], demas: [], envios: hay.envios.slice(1) })).toEqual([])
  // Guests have it brought for nothing already.
  const envios = hay.envios.map((uno) => ({ ...uno, web_enabled: true }))
  expect(ver({ urgentes: [], demas: [], envios })).toEqual([['envio-n', true, 'Norte no cobra envío']])
})
