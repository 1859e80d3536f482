import { expect, test, vi } from 'vitest'
import { entradaSugerida, unidadDeEntrada } from '@/finance/gastos/desglose/entradaDePartida.ts'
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

test('what is written down in the evening is of that day', () => {
  vi.useFakeTimers({ now: Date.parse('2027-03-16T01:00:00Z') })
  expect(registroVacio().fecha).toBe('2027-03-15')
  vi.useRealTimers()
})
