import { leerResenas } from '../_comun/resenas.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

// Tells a restaurant's site what its guests say on Google, and its tickets where to say it.
servir(async (peticion) => {
  const { company } = await leerCuerpo(peticion)
  // A longer one is no id, and would make an address that nobody takes.
  if (typeof company !== 'string' || company.length > 36) throw new Rechazo('Falta el restaurante')
  return leerResenas(company)
})
