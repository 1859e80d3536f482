import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { claveDeCategoria, type EnvioDeMenu } from '@/menu/importar/EnvioDeMenu.ts'
import { partirEnLotes } from '@/menu/importar/partirEnLotes.ts'

/**
 * Adds dishes to the restaurant's menu, with the categories that it lacks. After each batch `alGuardar` gets the
 * `EnvioDeMenu` to go on with if a later batch fails. That failure is thrown.
 */
export async function enviarMenu(
  empresa: string,
  envio: EnvioDeMenu,
  alGuardar: (envio: EnvioDeMenu) => void,
): Promise<void> {
  const porGuardar = envio.platillos.filter(({ guardado }) => !guardado)
  const categorias = await asegurarCategorias(
    empresa,
    envio,
    porGuardar.map(({ category }) => category),
  )
  const guardados = new Set<string>()
  for (const lote of partirEnLotes(porGuardar)) {
    await clienteBackend
      .from('products')
      .upsert(
        lote.map(({ id, name, category, price, description, image_url = null, available = true }) => ({
          id,
          name,
          price,
          description: description || null,
          category_id: categorias.get(claveDeCategoria(category)) ?? '',
          available,
          image_url,
        })),
      )
      .throwOnError()
    for (const { id } of lote) guardados.add(id)
    const platillos = envio.platillos.map((platillo) =>
      guardados.has(platillo.id) ? { ...platillo, guardado: true } : platillo,
    )
    alGuardar({ ...envio, platillos })
  }
}

/** The id of each category by its name. Missing ones are added after the others, as they are first written. */
async function asegurarCategorias(
  empresa: string,
  envio: EnvioDeMenu,
  nombres: readonly string[],
): Promise<ReadonlyMap<string, string>> {
  // Read anew for each attempt: the last one may have made the categories.
  const { data: existentes } = await clienteBackend
    .from('categories')
    .select('id, name')
    .eq('company_id', empresa)
    .order('display_order')
    .order('id')
    .throwOnError()
  const ids = new Map(existentes.map(({ id, name }) => [claveDeCategoria(name), id]))
  const propias = new Map(envio.categorias)
  const nuevas: { id: string; name: string; display_order: number }[] = []
  for (const nombre of nombres) {
    const clave = claveDeCategoria(nombre)
    const id = propias.get(clave)
    if (ids.has(clave) || !id) continue
    ids.set(clave, id)
    nuevas.push({ id, name: nombre.trim(), display_order: existentes.length + nuevas.length + 1 })
  }
  if (nuevas.length > 0) {
    await clienteBackend.from('categories').upsert(nuevas, { ignoreDuplicates: true }).throwOnError()
  }
  return ids
}
