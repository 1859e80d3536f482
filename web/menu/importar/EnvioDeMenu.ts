import { agrupar } from '@/core/colecciones/agrupar.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { FilaMenuCsv } from '@/menu/importar/FilaMenuCsv.ts'

interface PlatilloPorEnviar extends FilaMenuCsv {
  readonly image_url?: string | null
}

interface PlatilloDeEnvio extends PlatilloPorEnviar {
  readonly id: string
  /** One that the menu has already may be sold out. */
  readonly available?: boolean
  /** Whether the backend has confirmed the dish as it is here. */
  readonly guardado: boolean
}

/**
 * Dishes for the menu with the ids that they and their categories get, made before anything is sent. A screen keeps it,
 * in its draft too, until all is stored: another attempt with it doubles nothing, whatever became of the first.
 */
export interface EnvioDeMenu {
  readonly platillos: readonly PlatilloDeEnvio[]
  /** The `claveDeCategoria` of each category, and its id should the menu lack it. */
  readonly categorias: readonly (readonly [string, string])[]
}

export const claveDeCategoria = (nombre: string): string => nombre.trim().toLowerCase()

/**
 * What to send for these rows. A dish that `anterior`, the earlier attempt, had under the same name keeps its id, so
 * that a price corrected in between changes the dish that may be in the menu already.
 */
export function prepararEnvio(filas: readonly PlatilloPorEnviar[], anterior?: EnvioDeMenu): EnvioDeMenu {
  const antes = agrupar(anterior?.platillos ?? [], ({ name }) => name)
  const categorias = new Map(anterior?.categorias)
  for (const clave of filas.map(({ category }) => claveDeCategoria(category))) {
    if (!categorias.has(clave)) categorias.set(clave, nuevoUuid())
  }
  const platillos = filas.map((fila) => {
    const previo = antes.get(fila.name)?.shift()
    const igual = previo && contenidoDe(previo) === contenidoDe(fila)
    return { ...fila, id: previo?.id ?? nuevoUuid(), guardado: Boolean(igual && previo.guardado) }
  })
  return { platillos, categorias: [...categorias] }
}

const contenidoDe = ({ category, price, description, image_url = null }: PlatilloPorEnviar): string =>
  JSON.stringify([category, price, description, image_url])
