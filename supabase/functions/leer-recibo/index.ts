import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { leerRecibo } from '../_comun/leerRecibo.ts'
import { hayIA } from '../_comun/preguntarIA.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, servir } from '../_comun/servir.ts'

interface Gasto {
  readonly company_id: string
  readonly evidence_url: string | null
}

// Reads the receipt of an expense that was just written down into its lines, which may go into the stock.
servir(async (peticion) => {
  const { expense_id } = await leerCuerpo(peticion)
  if (!hayIA()) return { leido: false }
  // With the caller's rights: whoever sees the expense may have it read. It may name any file, another restaurant's too.
  const backend = comoQuienLlama(peticion)
  const gasto = await respuestaDe<Gasto | null>(
    backend.from('expenses').select('company_id, evidence_url').eq('id', String(expense_id)).maybeSingle(),
  )
  if (!gasto?.evidence_url) return { leido: false }
  const { data: foto, error } = await backend.storage.from('expense-evidence').download(gasto.evidence_url)
  if (error) throw error
  const recibo = await leerRecibo(gasto.company_id, foto)
  if (!recibo) return { leido: false }
  await respuestaDe(
    comoServicio().rpc('desglosar_gasto', {
      p_expense: expense_id,
      p_proveedor: recibo.proveedor,
      p_partidas: recibo.partidas,
    }),
  )
  return { leido: true }
})
