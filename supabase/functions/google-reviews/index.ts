import { leerResenas } from '../_comun/resenas.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

// Tells a restaurant's site what its guests say on Google, and its tickets where to say it.
servir(async (peticion) => {
  const { company } = await leerCuerpo(peticion)
  if (typeof company !== 'string') throw new Rechazo('Falta el restaurante')
  return leerResenas(company)
})
