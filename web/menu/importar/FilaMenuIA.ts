import { ajustar, CATEGORIA_GENERAL, LARGOS } from '@/menu/importar/FilaMenuCsv.ts'
import { precioATexto } from '@/menu/importar/leerPrecio.ts'
import { marcarDuplicados } from '@/menu/importar/marcarDuplicados.ts'

/** How sure the AI was of what it read. */
type Confianza = 'alta' | 'media' | 'baja'

interface PlatilloLeido {
  readonly nombre?: string | null
  readonly descripcion?: string | null
  readonly precio?: number | null
  /** The price as it stood on the menu. */
  readonly precio_texto?: string | null
  readonly confianza?: string | null
  /** An `archivo:` reference to a file of the draft. */
  readonly foto?: string | null
}

/** The menu that the AI has read from pictures. */
export interface MenuLeidoPorIA {
  readonly categorias?: readonly {
    readonly nombre?: string | null
    readonly platillos?: readonly PlatilloLeido[]
  }[]
}

/** One of its dishes, as the owner corrects it. */
export interface FilaMenuIA {
  readonly key: string
  readonly categoria: string
  readonly nombre: string
  readonly descripcion: string
  /** The text of the price's field. */
  readonly precio: string
  readonly precioTexto: string
  readonly confianza: Confianza
  readonly foto: string | null
  readonly incluir: boolean
  /** `existente`: the menu has a dish of that name. `repetido`: an earlier row that is included has it. */
  readonly duplicado: 'existente' | 'repetido' | null
}

/**
 * The dishes to review. Those that the menu has already, going by `nombres`, those that repeat and those that may be none
 * are left out at first.
 */
export function filasDeMenuIA({ categorias = [] }: MenuLeidoPorIA, nombres: readonly string[]): FilaMenuIA[] {
  const filas = categorias.flatMap(({ nombre: categoria, platillos = [] }, i) =>
    platillos.flatMap((platillo, j): FilaMenuIA[] => {
      const nombre = ajustar(platillo.nombre, LARGOS.name)
      if (!nombre) return []
      const { confianza } = platillo
      return [
        {
          key: `${i}-${j}`,
          categoria: ajustar(categoria, LARGOS.category) || CATEGORIA_GENERAL,
          nombre,
          descripcion: ajustar(platillo.descripcion, LARGOS.description),
          precio: precioATexto(platillo.precio),
          precioTexto: platillo.precio_texto?.trim() ?? '',
          confianza: confianza === 'alta' || confianza === 'media' ? confianza : 'baja',
          foto: platillo.foto ?? null,
          incluir: confianza !== 'baja',
          duplicado: null,
        },
      ]
    }),
  )
  return marcarDuplicados(filas, nombres, true)
}
