import { useQuery } from '@tanstack/react-query'
import type { Fila } from '@/core/backend/Fila.ts'
import { comoEnMexico, idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { paginaServidaDe } from '@/core/sitio/paginaServida.ts'
import { leerReglasClub } from '@/ordering/club/leerReglasClub.ts'

type ReglasClub = Omit<Fila<'club_config'>, 'company_id' | 'saldos_desde'>

/** What stands for the rules until they are known: nobody is asked for a club that may not exist. */
export const REGLAS_CLUB_POR_OMISION: ReglasClub = {
  activo: false,
  pct_base: 5,
  pct_dias: 10,
  dias_dobles: [3, 4],
  pct_oro: 7,
  pct_oro_dias: 12,
  umbral_oro: 5000,
  ventana_oro_dias: 90,
  minimo_uso: 50,
  vigencia_dias: 90,
  bono_bienvenida: 50,
  bono_compra_min: 200,
  cumple_multiplicador: 2,
}

const FRESCAS_MS = 10 * 60_000

/** The club's rules, as everybody may read them. */
export function useReglasClub(): ReglasClub {
  return useReglasLeidas().data ?? conMontosDeAqui(REGLAS_CLUB_POR_OMISION)
}

/** The same for whoever has to know that they could not be read. A restaurant that has changed none gives null. */
export function useReglasLeidas() {
  const empresa = idEmpresaActual()
  const servida = empresa ? paginaServidaDe(empresa) : null
  return useQuery({
    queryKey: ['club-reglas', empresa],
    queryFn: () => leerReglasClub(empresa),
    enabled: empresa !== null,
    staleTime: FRESCAS_MS,
    initialData: servida?.club as Fila<'club_config'> | null | undefined,
    initialDataUpdatedAt: servida?.momento,
  })
}

const conMontosDeAqui = (reglas: ReglasClub): ReglasClub => ({
  ...reglas,
  umbral_oro: comoEnMexico(reglas.umbral_oro),
  minimo_uso: comoEnMexico(reglas.minimo_uso),
  bono_bienvenida: comoEnMexico(reglas.bono_bienvenida),
  bono_compra_min: comoEnMexico(reglas.bono_compra_min),
})
