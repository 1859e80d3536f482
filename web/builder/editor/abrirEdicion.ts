import { esSitio, leerSitio, type Sitio } from '@/builder/documento/Sitio.ts'
import { EdicionSitio, type SinGuardar } from '@/builder/editor/EdicionSitio.ts'
import { cargarEstadoSitio } from '@/builder/guardado/estadoSitio.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'

/**
 * Opens a restaurant's site to edit it. `pendiente` is what an earlier page could not save any more: it is the first
 * edit, which can be taken back. Where somebody else was there since, the person is asked as in any conflict.
 */
export async function abrirEdicion(
  empresa: string,
  plantilla: Sitio,
  pendiente: SinGuardar | null,
): Promise<{ readonly edicion: EdicionSitio; readonly contenido: ContenidoEmpresa }> {
  const guardado = await cargarEstadoSitio(empresa)
  const { contenido } = guardado
  const actual = JSON.stringify(guardado.borrador ?? guardado.publicado)
  if (!pendiente || !esSitio(pendiente.sitio) || JSON.stringify(pendiente.sitio) === actual)
    return { edicion: new EdicionSitio(empresa, guardado, plantilla), contenido }

  const { sitio, visto, enviados } = pendiente
  const edicion = new EdicionSitio(empresa, { ...guardado, borradorAt: visto }, plantilla, enviados)
  edicion.cambiar(() => leerSitio(sitio))
  return { edicion, contenido }
}
