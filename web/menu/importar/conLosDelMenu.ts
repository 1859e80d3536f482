import { agrupar } from '@/core/colecciones/agrupar.ts'
import { claveDeCategoria, type EnvioDeMenu } from '@/menu/importar/EnvioDeMenu.ts'
import { CATEGORIA_GENERAL } from '@/menu/importar/FilaMenuCsv.ts'
import { normalizarNombrePlatillo } from '@/menu/importar/marcarDuplicados.ts'

export interface PlatilloDelMenu {
  readonly id: string
  readonly name: string
  readonly description: string | null
  readonly image_url: string | null
  readonly available: boolean
  readonly category: { readonly name: string } | null
}

const claveDe = (nombre: string, categoria: string): string =>
  `${claveDeCategoria(categoria)}\n${normalizarNombrePlatillo(nombre)}`

/**
 * What is sent, with the ids of the dishes that the menu has already under that name and category: a list that was corrected and
 * imported again changes them, and doubles none. What it says nothing of stays as it is.
 */
export function conLosDelMenu(envio: EnvioDeMenu, menu: readonly PlatilloDelMenu[]): EnvioDeMenu {
  const libres = new Set(menu.map(({ id }) => id))
  /** The first that no other row has taken: some menus have two of a name. */
  const tomar = (estos: readonly PlatilloDelMenu[] = []) => estos.find(({ id }) => libres.delete(id))
  const porId = agrupar(menu, ({ id }) => id)
  const porClave = agrupar(menu, (uno) => claveDe(uno.name, uno.category?.name ?? ''))
  const porNombre = agrupar(menu, (uno) => normalizarNombrePlatillo(uno.name))
  const conocidos = envio.platillos.map(({ id }) => tomar(porId.get(id)))
  const iguales = envio.platillos.map(
    ({ name, category }, i) => conocidos[i] ?? tomar(porClave.get(claveDe(name, category))),
  )
  const platillos = envio.platillos.map((platillo, i) => {
    // A list that names no categories: somebody has put its dishes into theirs since.
    const sinCategoria = platillo.category === CATEGORIA_GENERAL
    const tocayos = porNombre.get(normalizarNombrePlatillo(platillo.name))
    const suyo = iguales[i] ?? (sinCategoria && tocayos?.length === 1 ? tomar(tocayos) : undefined)
    if (!suyo) return platillo
    return {
      ...platillo,
      id: suyo.id,
      category: (sinCategoria && suyo.category?.name) || platillo.category,
      description: platillo.description || (suyo.description ?? ''),
      image_url: platillo.image_url ?? suyo.image_url,
      available: suyo.available,
    }
  })
  return { ...envio, platillos }
}
