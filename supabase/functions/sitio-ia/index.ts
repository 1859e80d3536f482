/*
 * Takes the requests for a site draft and sends each to its action. Pictures are published with
 * the caller's own access and without loading the draft's order; the other actions load it first.
 * A run begins with "iniciar", which stores the plan and returns it, and the caller then asks for
 * its stages one by one.
 */
import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { publicarImagenes } from '../_comun/publicarImagenes.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'
import { correrEtapa } from './correrEtapa.ts'
import { leerEncargo } from './Encargo.ts'
import { planDeEtapas } from './planDeEtapas.ts'
import { regenerarSeccion } from './regenerarSeccion.ts'

// Makes a restaurant's site out of its files and answers, one stage at a time, and copies pictures of the draft to where
// the public sees them.
servir(async (peticion) => {
  const { accion, borrador_id, ...pedido } = await leerCuerpo(peticion)
  const backend = comoQuienLlama(peticion)
  if (accion === 'publicar_imagenes') {
    const rutas = Array.isArray(pedido.rutas) ? pedido.rutas : []
    // Pictures are copied unless copiar is exactly false; leaving it out means yes.
    return { urls: await publicarImagenes(backend, String(borrador_id), rutas, pedido.copiar !== false) }
  }
  const encargo = await leerEncargo(backend, borrador_id)
  switch (accion) {
    case 'iniciar': {
      const etapas = planDeEtapas(encargo.borrador.archivos)
      const empezo = await respuestaDe<boolean>(
        comoServicio().rpc('sitio_ia_iniciar', { p_borrador: encargo.borrador.id, p_etapas: etapas }),
      )
      // A false reply means no new run was begun, so the plan is not returned.
      if (!empezo) throw new Rechazo('Tu sitio ya se está generando.', { estado: 409 })
      return { etapas }
    }
    case 'etapa':
      await correrEtapa(encargo, pedido.etapa, pedido.parte)
      return {}
    case 'seccion':
      return regenerarSeccion(encargo, pedido.seccion_id, pedido.instrucciones)
    default:
      throw new Rechazo('No se reconoce la acción')
  }
})
