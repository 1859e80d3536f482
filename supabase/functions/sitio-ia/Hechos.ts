import type { CategoriaIA, EntradasIA } from '../_comun/BorradorIA.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import type { Encargo } from './Encargo.ts'

/** What is known to be true of a restaurant: nothing else may be said about it. */
export interface Hechos extends EntradasIA {
  readonly nombre: string
  readonly ciudad: string
  /** Of the menu that was read, or else of the one that the restaurant sells from. */
  readonly platillos: readonly string[]
}

const PLATILLOS = 60

/** Whether orders from the site are brought to somebody's house: what its pages ask before they promise it. */
export async function seEntrega({ backend, empresa }: Encargo): Promise<boolean> {
  const { ofrece } = await respuestaDe<{ readonly ofrece: { readonly domicilio: readonly string[] } }>(
    backend.rpc('resolve_company', { p_host: empresa.slug }),
  )
  return ofrece.domicilio.length > 0
}

export async function reunirHechos(encargo: Encargo, categorias: readonly CategoriaIA[]): Promise<Hechos> {
  const { backend, borrador, empresa } = encargo
  const leidos = categorias.flatMap(({ platillos }) => platillos.map(({ nombre }) => nombre))
  const platillos =
    leidos.length > 0
      ? leidos
      : (
          await respuestaDe<readonly { readonly name: string }[]>(
            backend
              .from('products')
              .select('name')
              .eq('company_id', borrador.company_id)
              .eq('available', true)
              .eq('internal_only', false)
              .order('is_featured', { ascending: false })
              .order('name')
              .limit(PLATILLOS),
          )
        ).map(({ name }) => name)
  const { domicilio, ...entradas } = borrador.entradas
  // The owner may bring orders himself, and the checkout still refuses them.
  const seDice = domicilio && (domicilio !== 'si' || (await seEntrega(encargo)))
  return {
    ...entradas,
    ...(seDice && { domicilio }),
    nombre: empresa.name,
    ciudad: empresa.contact?.city?.trim() ?? '',
    platillos: platillos.slice(0, PLATILLOS),
  }
}
