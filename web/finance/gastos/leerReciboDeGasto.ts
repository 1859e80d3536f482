import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'

/**
 * Has the backend read an expense's receipt into lines for the stock, and tells whether it did. Nobody waits for it: an
 * expense without lines is complete.
 */
export async function leerReciboDeGasto(expense_id: string): Promise<boolean> {
  const { datos } = await invocarFuncion<{ leido: boolean }>('leer-recibo', { expense_id })
  return datos?.leido === true
}
