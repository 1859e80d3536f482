import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { referenciaDeArchivo } from '@/core/imagenes/archivoPublico.ts'

/** The bytes that each of the site's photos takes in all its widths, by its id (`idDeFoto`). Without an answer none is known. */
export async function pesosFotosSitio(empresa: string): Promise<Readonly<Record<string, number>>> {
  const [{ data }, generadas] = await Promise.all([
    clienteBackend.storage
      .from('company-assets')
      .list(`${empresa}/branding`, { limit: 1000, search: 'sitio-' }),
    clienteBackend.storage.from('product-images').list(`${empresa}/sitio`, { limit: 1000 }),
  ])
  const pesos: Record<string, number> = {}
  for (const { name, metadata } of data ?? []) {
    const id = /^(sitio-[a-z0-9]+)-\d+\.(?:webp|jpg)$/.exec(name)?.[1]
    if (id) pesos[id] = (pesos[id] ?? 0) + (Number(metadata?.size) || 0)
  }
  for (const { name, metadata } of generadas.data ?? []) {
    pesos[referenciaDeArchivo('product-images', `${empresa}/sitio/${name}`)] = Number(metadata?.size) || 0
  }
  return pesos
}
