import { skipToken, useQuery } from '@tanstack/react-query'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { leerMenuPublico } from '@/site/menu/leerMenuPublico.ts'

const FRESCO_MS = 5 * 60 * 1000

/** The menu that the site sells from; every screen that asks shares one copy. */
export function useMenuPublico() {
  const empresa = idEmpresaActual()
  return useQuery({
    queryKey: ['public-menu', empresa],
    queryFn: empresa ? () => leerMenuPublico(empresa) : skipToken,
    staleTime: FRESCO_MS,
  })
}
