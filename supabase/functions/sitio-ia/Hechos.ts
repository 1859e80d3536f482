import type { CategoriaIA, EntradasIA } from '../_comun/BorradorIA.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import type { Encargo } from './Encargo.ts'

/** What is known to be true of a restaurant: nothing else may be said about it. */
export interface Hechos extends EntradasIA {
  readonly nombre: string
  readonly ciudad: string
  /** Of the menu that was read, or else of the one that the restaurant sells from. */
  readonly platillos: readonly string[]
  /** Whether the site takes orders, and whether guests may fetch them. */
  readonly pedidosEnLinea: boolean
  readonly paraRecoger: boolean
}

const PLATILLOS = 60

/** How the site takes orders: what its pages ask before they promise it. */
export async function comoSePide({ backend, empresa }: Encargo) {
  const { ofrece } = await respuestaDe<{
    readonly ofrece: { readonly domicilio: readonly string[]; readonly recoger: readonly string[] }
  }>(backend.rpc('resolve_company', { p_host: empresa.slug }))
  return { entregan: ofrece.domicilio.length > 0, paraRecoger: ofrece.recoger.length > 0 }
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
  const { entregan, paraRecoger } = await comoSePide(encargo)
  const seDice = domicilio && (domicilio !== 'si' || entregan)
  return {
    ...entradas,
    ...(seDice && { domicilio }),
    nombre: empresa.name,
    ciudad: empresa.contact?.city?.trim() ?? '',
    platillos: platillos.slice(0, PLATILLOS),
    pedidosEnLinea: entregan || paraRecoger,
    paraRecoger,
  }
}
