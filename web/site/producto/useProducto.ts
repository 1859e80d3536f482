import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { paginaServida, platilloServido } from '@/core/sitio/paginaServida.ts'
import { type CartaDelSitio, claveDeCarta } from '@/site/menu/cartaDelSitio.ts'
import { type ProductoPublico, visibleEnWeb } from '@/site/menu/MenuPublico.ts'
import { sucursalesWeb } from '@/site/sucursales/sucursalesWeb.ts'
import { useSucursalesDelSitio } from '@/site/sucursales/useSucursalesDelSitio.ts'

const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/** The dish of an address, which names it by its id or by its readable name; null when it cannot be ordered. */
export function useProducto(nombrado: string | undefined) {
  const empresa = idEmpresaActual()
  const cache = useQueryClient()
  const columna = UUID.test(nombrado ?? '') ? 'id' : 'slug'
  const { data, isLoading, isError, refetch } = useQuery({
    queryKey: ['producto', empresa, nombrado],
    queryFn: empresa && nombrado ? () => leerProducto(empresa, nombrado) : skipToken,
    initialData: () => productoServido(empresa, nombrado),
    initialDataUpdatedAt: paginaServida()?.momento,
  })
  // Whoever comes from the menu has read it there: he sees the dish at once, also when the line fails now.
  const carta = cache.getQueryData<CartaDelSitio>(claveDeCarta(empresa))
  const buscado = columna === 'id' ? nombrado?.toLowerCase() : nombrado
  const deLaCarta = carta?.platillos.find((platillo) => platillo[columna] === buscado)
  const producto = data === undefined ? deLaCarta && conProteinas(deLaCarta) : data
  const abiertas = sucursalesWeb(useSucursalesDelSitio() ?? []).map(({ id }) => id)
  return {
    producto: producto ?? null,
    /** The branches that take orders from the site. */
    abiertas,
    /** No branch has any left today. */
    agotado: !!producto && !visibleEnWeb(producto, abiertas),
    cargando: isLoading && !producto,
    /** Reads it again; null where it was read. */
    reintentar: isError && !producto ? refetch : null,
  }
}

async function leerProducto(empresa: string, nombrado: string): Promise<ProductoPublico | null> {
  const { data } = await clienteBackend
    .rpc('platillos_del_sitio', { p_company: empresa, p_cual: nombrado }, { get: true })
    .throwOnError()
  const [producto] = data as unknown as readonly ProductoPublico[]
  return producto ? conProteinas(producto) : null
}

/** The dish that the server sent along with this page; null where it has found none. */
function productoServido(empresa: string | null, nombrado: string | undefined) {
  const servido = platilloServido(empresa ?? '', `/producto/${nombrado}`) as
    | ProductoPublico
    | null
    | undefined
  return servido && conProteinas(servido)
}

/** A list of proteins with nothing in it is no choice. */
function conProteinas({ proteins, ...producto }: ProductoPublico): ProductoPublico {
  return { ...producto, ...(proteins?.length && { proteins }) }
}
