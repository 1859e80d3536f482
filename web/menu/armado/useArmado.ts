/*
 * Reads the rules of one product and turns the products of their categories into the options a
 * buyer can pick. `leerArmado` makes two reads in a row, since the second needs the categories
 * found by the first. The query caches that result whole, and `useArmado` filters out what is sold
 * out only when handing it on.
 */
import { useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { Armado, OpcionArmado } from '@/menu/armado/Armado.ts'

/**
 * The rules by which a product is put together, null when it has none, with the options of which some are left. A failed read
 * is an error of the query and never "no rules": the product would be sold without its choice.
 */
export function useArmado(
  productId: string | null | undefined,
  quedan: (opcion: Pick<OpcionArmado, 'no_disponible_en'>) => boolean,
) {
  const empresa = idEmpresaActual()
  return useQuery({
    queryKey: ['armado', empresa, productId],
    enabled: Boolean(empresa && productId),
    queryFn: () => leerArmado(empresa ?? '', productId ?? ''),
    // The filter works on the cached result and not in the read, so a different `quedan` needs no
    // new request. A null, for a product without rules, passes through as it is.
    select: (armado) => armado && { ...armado, opciones: armado.opciones.filter(quedan) },
  })
}

async function leerArmado(empresa: string, productId: string): Promise<Armado | null> {
  const { data: reglas } = await clienteBackend
    .from('product_armado')
    .select('category_id, nombre, cantidad, orden, productos')
    .eq('product_id', productId)
    .order('orden')
    .throwOnError()
  // Null keeps a product without rules apart from one whose rules have no options left, which
  // comes back with an empty list.
  if (reglas.length === 0) return null

  const { data: productos } = await clienteBackend
    .from('products')
    .select('id, name, category_id, no_disponible_en, proteinas:product_proteins(id, name)')
    .eq('company_id', empresa)
    .in('category_id', [...new Set(reglas.map(({ category_id }) => category_id))])
    .eq('available', true)
    .not('internal_only', 'is', true)
    .eq('proteinas.is_active', true)
    .order('name')
    .order('sort_order', { referencedTable: 'proteinas' })
    .throwOnError()
  const opciones = productos.flatMap(
    ({ id, name, category_id, no_disponible_en, proteinas }): OpcionArmado[] => {
      const permitidos = reglas.find((regla) => regla.category_id === category_id)?.productos
      // Null and an empty list both let the whole category in.
      if (permitidos?.length && !permitidos.includes(id)) return []
      const comun = { product_id: id, category_id, no_disponible_en }
      // A product without active proteins is one option under its own id. Otherwise each protein
      // is an option of its own: product p with proteins 1 and 2 gives `p:1` and `p:2`, so that
      // their units are counted apart.
      if (proteinas.length === 0) return [{ ...comun, clave: id, nombre: name }]
      return proteinas.map((proteina) => ({
        ...comun,
        clave: `${id}:${proteina.id}`,
        protein_id: proteina.id,
        nombre: `${name} (${proteina.name})`,
      }))
    },
  )
  return { reglas, opciones }
}
