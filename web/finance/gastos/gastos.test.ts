import { expect, test, vi } from 'vitest'
import {
  cambiarEntrada,
  entradaSugerida,
  unidadDeEntrada,
} from '@/finance/gastos/desglose/entradaDePartida.ts'
import { textoDeDeudas } from '@/finance/gastos/textosDeGasto.ts'
import { registroVacio } from '@/finance/registros/FormaRegistro.ts'

test('the strip names each creditor with what he is owed, and for how many expenses', () => {
  const deudas = [
    { nombre: 'La Espiga', total: 80, gastos: 1 },
    { nombre: 'Don Luis', total: 0.3, gastos: 2 },
  ]
  expect(textoDeDeudas(deudas)).toBe('a La Espiga $80.00 (1 gasto) · a Don Luis $0.30 (2 gastos)')
})

test('a line of a receipt starts as the ingredient that it was taken for, else as a new one', () => {
  const insumos = [{ id: 'a', name: 'Aceite', unit: 'ml' as const }]
  const linea = (suggestion: object | null) => ({ description: 'ACEITE 1L', suggestion: suggestion as never })
  const conocida = entradaSugerida(linea({ ingrediente: 'ACEITE', cantidad_inventario: 1000 }), insumos)
  expect(conocida).toEqual({ insumo: 'a', nombre: 'ACEITE', unidad: 'g', cantidad: '1000' })
  expect(unidadDeEntrada(conocida, insumos)).toBe('ml')
  expect(entradaSugerida(linea(null), insumos)).toEqual({
    insumo: 'nuevo',
    nombre: 'ACEITE 1L',
    unidad: 'g',
    cantidad: '',
  })
  const nueva = entradaSugerida(linea({ nombre_sugerido: 'Manteca', unidad_sugerida: 'pza' }), insumos)
  expect([nueva.nombre, unidadDeEntrada(nueva, insumos)]).toEqual(['Manteca', 'pza'])
})

test('the quantity that was proposed for a line follows its unit, and one that was typed stays', () => {
  const insumos = [
    { id: 'g', name: 'Tomate', unit: 'g' as const },
    { id: 'kg', name: 'Jitomate', unit: 'kg' as const },
    { id: 'pza', name: 'Caja', unit: 'pza' as const },
  ]
  const suggestion = { ingrediente: 'Tomate', cantidad_inventario: 20_000 }
  const sugerida = entradaSugerida({ description: 'TOMATE', suggestion }, insumos)
  let entrada = sugerida
  const elegir = (insumo: string) => {
    entrada = cambiarEntrada(entrada, { insumo }, sugerida, insumos)
    return entrada.cantidad
  }
  expect(['kg', 'pza', 'g'].map(elegir)).toEqual(['20', '', '20000'])
  entrada = { ...entrada, cantidad: '7' }
  expect(['kg', 'pza', 'g'].map(elegir)).toEqual(['7', '7', '7'])
})

test('what is written down in the evening is of that day', () => {
  vi.useFakeTimers({ now: Date.parse('2027-03-16T01:00:00Z') })
  expect(registroVacio().fecha).toBe('2027-03-15')
  vi.useRealTimers()
})
