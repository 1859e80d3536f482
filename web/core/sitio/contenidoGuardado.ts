import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Json } from '@/core/backend/esquema.ts'
import { CONTENIDO_VACIO, type ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'

/** A restaurant that has written nothing yet has the empty document; a failed read is thrown. */
export async function leerContenidoEmpresa(empresa: string): Promise<ContenidoEmpresa> {
  const { data, error } = await clienteBackend
    .from('company_content')
    .select('content')
    .eq('company_id', empresa)
    .maybeSingle()
  if (error) {
    console.warn('[contenido] no se pudo leer', error.message)
    throw error
  }
  return comoContenido(data?.content)
}

/**
 * Stores the texts and gives them back as stored, unless somebody else has changed them since they read `visto`. The
 * published design stays, whatever the document says of it.
 */
export async function guardarContenidoEmpresa(
  contenido: ContenidoEmpresa,
  visto: ContenidoEmpresa,
): Promise<ContenidoEmpresa> {
  const { data, error } = await clienteBackend.rpc('update_company_content', {
    p_content: contenido as Json,
    p_visto: visto as Json,
  })
  if (error) throw new Error(error.message)
  return comoContenido(data)
}

export function comoContenido(documento: unknown): ContenidoEmpresa {
  return (documento as ContenidoEmpresa | null | undefined) ?? CONTENIDO_VACIO
}
