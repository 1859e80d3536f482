import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { referenciaDeArchivo } from '@/core/imagenes/archivoPublico.ts'
import { ANCHOS_FOTO_SITIO } from '@/core/imagenes/fotoSitio.ts'
import { variantesFoto } from '@/core/imagenes/variantesFoto.ts'

const CUBO = 'company-assets'
/** Where the generator's drafts keep the files that they were made from. */
const CUBO_DE_BORRADORES = 'sitio-ia'
/** Photos that came with a generated site lie here, in one width each, which the server makes smaller. */
const CUBO_DE_GENERADOS = 'product-images'
const UN_ANO_EN_SEGUNDOS = '31536000'
/** Each photo is three files. */
const MAXIMO_LISTADO = 300

export interface FotoSitio {
  /** What a design keeps of it: its widest file, after which the others are named. */
  readonly url: string
  readonly nombre: string
  readonly creada: string | null
}

/** Stores a photo for the site in all its widths and gives what a design keeps of it. */
export async function subirFotoSitio(empresa: string, archivo: File): Promise<string> {
  // All of them first: a photo that cannot be made leaves nothing behind.
  const variantes = await variantesFoto(archivo)
  const azar = Array.from(crypto.getRandomValues(new Uint8Array(4)), (n) => (n % 36).toString(36)).join('')
  const base = `${empresa}/branding/sitio-${Date.now().toString(36)}${azar}`
  let ruta = ''
  for (const { ancho, blob, ext } of variantes) {
    ruta = `${base}-${ancho}.${ext}`
    await subirArchivo(CUBO, ruta, blob, {
      contentType: ext === 'webp' ? 'image/webp' : 'image/jpeg',
      cacheControl: UN_ANO_EN_SEGUNDOS,
      upsert: false,
    })
  }
  return referenciaDeArchivo(CUBO, ruta)
}

/** The newest first, those of generated sites among them. */
export async function listarFotosSitio(empresa: string): Promise<readonly FotoSitio[]> {
  const [propias, generadas] = await Promise.all([
    listar(CUBO, `${empresa}/branding`, 'sitio-'),
    listar(CUBO_DE_GENERADOS, `${empresa}/sitio`),
  ])
  return [
    ...propias.filter(({ nombre }) => /^sitio-.+-2400\.(?:webp|jpg)$/.test(nombre)),
    ...generadas,
  ].toSorted((a, b) => (b.creada ?? '').localeCompare(a.creada ?? ''))
}

async function listar(cubo: string, carpeta: string, search?: string): Promise<readonly FotoSitio[]> {
  const { data, error } = await clienteBackend.storage.from(cubo).list(carpeta, {
    limit: MAXIMO_LISTADO,
    sortBy: { column: 'created_at', order: 'desc' },
    ...(search && { search }),
  })
  if (error) throw error
  return data.map(({ name, created_at }) => ({
    url: referenciaDeArchivo(cubo, `${carpeta}/${name}`),
    nombre: name,
    creada: created_at ?? null,
  }))
}

/** Deletes a photo in all its widths, out of this restaurant's folder whatever the address names. */
export async function borrarFotoSitio(empresa: string, url: string): Promise<void> {
  const generada = /\/product-images\/[^/]+\/sitio\/([\da-f-]{36})$/.exec(url)?.[1]
  const [, id, extension] = /\/branding\/(sitio-[a-z0-9]+)-2400\.(webp|jpg)$/.exec(url) ?? []
  if (!generada && !id) throw new Error('Esa foto no se puede borrar desde aquí.')
  if (generada) await borrarOriginal(empresa, generada)
  const { error } = generada
    ? await clienteBackend.storage.from(CUBO_DE_GENERADOS).remove([`${empresa}/sitio/${generada}`])
    : await clienteBackend.storage
        .from(CUBO)
        .remove(ANCHOS_FOTO_SITIO.map((ancho) => `${empresa}/branding/${id}-${ancho}.${extension}`))
  if (error) throw error
}

/** Its draft would make it public again with the next publication. */
async function borrarOriginal(empresa: string, id: string): Promise<void> {
  const { data: borradores } = await clienteBackend
    .from('sitio_ia_borradores')
    .select('id')
    .eq('company_id', empresa)
    .throwOnError()
  const originales = clienteBackend.storage.from(CUBO_DE_BORRADORES)
  for (const borrador of borradores) {
    // Not by the draft's list: what was taken out of it stays for the proposal that shows it.
    const carpeta = `${empresa}/${borrador.id}`
    const { data, error } = await originales.list(carpeta, { search: id })
    if (error) throw error
    if (data.length === 0) continue
    const borrado = await originales.remove(data.map(({ name }) => `${carpeta}/${name}`))
    if (borrado.error) throw borrado.error
  }
}
