/*
 * Reads whether the company's club is on through the query cache and returns it with a setter that
 * writes the same cache entry, so a switch shows without another reading.
 */
import { useQueryClient } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

/** Whether customers earn and use balance; undefined until it is known. `fijar` is for whoever has switched it. */
export function useClubActivo() {
  const empresa = idEmpresaActual()
  const cache = useQueryClient()
  const clave = ['club-activo', empresa]
  const { datos } = useLectura({
    clave,
    leer: async () => {
      const { data } = await clienteBackend
        .from('club_config')
        .select('activo')
        .eq('company_id', empresa ?? '')
        .abortSignal(limiteDeEspera())
        .maybeSingle()
        .throwOnError()
      // Null when the company has no row; `clubActivo` is then undefined, just as before the first
      // answer.
      return data
    },
    activa: empresa !== null,
  })
  return {
    clubActivo: datos?.activo,
    // Changes the cache only: the row itself must already be saved.
    fijarClubActivo: (activo: boolean) => void cache.setQueryData(clave, { activo }),
  }
}
