import { comoQuienLlama } from '../_comun/backend.ts'
import { publicarImagenes } from '../_comun/publicarImagenes.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

// What the builder of sites does with the files of its drafts.
servir(async (peticion) => {
  const { accion, borrador_id, rutas } = await leerCuerpo(peticion)
  if (accion !== 'publicar_imagenes') throw new Rechazo('No se reconoce la acción')
  const pedidas = Array.isArray(rutas) ? rutas : []
  return { urls: await publicarImagenes(comoQuienLlama(peticion), String(borrador_id), pedidas) }
})
