import { agrupar } from '@/core/colecciones/agrupar.ts'
import { claveDeCategoria, type EnvioDeMenu } from '@/menu/importar/EnvioDeMenu.ts'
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
  const libres = new Map(menu.map((uno) => [uno.id, uno]))
  const conocidos = envio.platillos.map(({ id }) => {
    const suyo = libres.get(id)
    libres.delete(id)
    return suyo
  })
  // Some menus have two of a name.
  const porNombre = agrupar(libres.values(), (uno) => claveDe(uno.name, uno.category?.name ?? ''))
  const platillos = envio.platillos.map((platillo, i) => {
    const suyo = conocidos[i] ?? porNombre.get(claveDe(platillo.name, platillo.category))?.shift()
    if (!suyo) return platillo
    return {
      ...platillo,
      id: suyo.id,
      description: platillo.description || (suyo.description ?? ''),
      image_url: platillo.image_url ?? suyo.image_url,
      available: suyo.available,
    }
  })
  return { ...envio, platillos }
}
