import { ErrorDeSitio } from '@/builder/guardado/SitioGuardado.ts'
import type { Json } from '@/core/backend/esquema.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import type { DocumentoSitio } from '@/site/documento/DocumentoSitio.ts'

/** Keeps among the versions a design that is about to give way to another one. */
export async function apartarSitio(sitio: DocumentoSitio): Promise<void> {
  const { error } = await rpcSeguro('sitio_editor_apartar', { p_sitio: sitio as Json })
  if (error) throw new ErrorDeSitio(error)
}
