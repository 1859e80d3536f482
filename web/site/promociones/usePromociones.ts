import { skipToken, useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { type CartaDelSitio, useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'

const FRESCAS_MS = 5 * 60 * 1000
const CATEGORIA = 'Combos'

/** Everything that the restaurant offers for less. */
export function usePromociones() {
  const empresa = idEmpresaActual()
  const promociones = useQuery({
    queryKey: ['public-promotions', empresa],
    queryFn: empresa ? () => leerPromociones(empresa) : skipToken,
    staleTime: FRESCAS_MS,
  })
  const combos = useCartaDelSitio(combosDeCarta)
  return {
    promociones: promociones.data ?? [],
    combos: combos.data ?? [],
    cargando: promociones.isLoading || combos.isLoading,
  }
}

export function combosDeCarta({ categorias, platillos }: CartaDelSitio) {
  const categoria = categorias.find(({ name }) => name === CATEGORIA)
  return platillos
    .filter(({ category_id }) => category_id === categoria?.id)
    .sort((uno, otro) => uno.price - otro.price)
}

async function leerPromociones(empresa: string) {
  const { data } = await clienteBackend
    .from('promotions')
    .select(
      `id, name, description, valid_days, valid_from_time, valid_until_time, valid_pickup,
      valid_delivery`,
    )
    .eq('company_id', empresa)
    .eq('is_active', true)
    .order('created_at')
    .order('id')
    .throwOnError()
  return data
}
