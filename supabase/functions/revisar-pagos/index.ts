import { revisarPagos } from '../_comun/revisarPagos.ts'
import { servir } from '../_comun/servir.ts'

// The scheduler calls this every other minute. Anybody may: only what is due is done, and nothing is told.
servir(async () => {
  await revisarPagos(null)
  return { ok: true }
})
