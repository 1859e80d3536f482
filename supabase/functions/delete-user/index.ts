import { comoQuienLlama } from '../_comun/backend.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, servir } from '../_comun/servir.ts'

// Takes somebody without history out of the team of the admin who asks.
servir(async (peticion) => {
  const { user_id, visto } = await leerCuerpo(peticion)
  const p_visto = visto ?? null
  await respuestaDe(comoQuienLlama(peticion).rpc('equipo_borrar', { p_user: String(user_id), p_visto }))
  return { success: true }
})
