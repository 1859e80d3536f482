import { expect, test } from 'vitest'
import { partirLineaCsv } from '@/core/csv/partirLineaCsv.ts'

test.each([
  ['Taco,"Res, cerdo",25', ['Taco', 'Res, cerdo', '25']],
  ['"Taco ""El Rey""",25', ['Taco "El Rey"', '25']],
  ['Taco,25,', ['Taco', '25', '']],
  ['', ['']],
  ['Ta"co, al pas"tor', ['Taco, al pastor']],
  ['Taco,"sin cerrar,25', ['Taco', 'sin cerrar,25']],
])('%j', (linea, campos) => {
  expect(partirLineaCsv(linea, ',')).toEqual(campos)
})
