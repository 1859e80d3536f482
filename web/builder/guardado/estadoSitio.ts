import { esSitio } from '@/builder/documento/Sitio.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteSinCopia } from '@/core/conexion/limiteDeEspera.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { comoContenido } from '@/core/sitio/contenidoGuardado.ts'
import type { DocumentoSitio } from '@/site/documento/DocumentoSitio.ts'

export interface EstadoSitio {
  readonly borrador: DocumentoSitio | null
  /** When the draft was last saved, published or discarded; by it the backend knows what an editor has seen. */
  readonly borradorAt: string | null
  readonly publicado: DocumentoSitio | null
  /** The restaurant's texts, without the published design. */
  readonly contenido: ContenidoEmpresa
}

/** What the editor of a restaurant's site begins with. */
export async function cargarEstadoSitio(empresa: string, limite = limiteSinCopia()): Promise<EstadoSitio> {
  const [borrador, textos] = await Promise.all([
    clienteBackend
      .from('sitio_editor_borradores')
      .select('sitio, updated_at')
      .eq('company_id', empresa)
      .abortSignal(limite)
      .maybeSingle()
      .throwOnError(),
    clienteBackend
      .from('company_content')
      .select('content')
      .eq('company_id', empresa)
      .abortSignal(limite)
      .maybeSingle()
      .throwOnError(),
  ])
  const { sitio, ...contenido } = comoContenido(textos.data?.content)
  return {
    borrador: comoSitio(borrador.data?.sitio),
    borradorAt: borrador.data?.updated_at ?? null,
    publicado: comoSitio(sitio),
    contenido,
  }
}

const comoSitio = (valor: unknown) => (esSitio(valor) ? valor : null)
