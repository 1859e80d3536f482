/*
 * Joins the till's print station hook to its indicator, and turns a failed ticket into an error
 * notice.
 */
import { etiquetaComanda } from '@/printing/etiquetaComanda.ts'
import { IndicadorComandera } from '@/printing/IndicadorComandera.tsx'
import { useEstacionComandas } from '@/printing/useEstacionComandas.ts'
import { avisar } from '@/ui/avisos.tsx'

/** The till is the branch's print station while it is open. */
export function ComanderaDeCaja({ branchId }: { readonly branchId: string | null }) {
  const estacion = useEstacionComandas(branchId, {
    // An empty error gets a generic text; one final period is cut, as the template adds its own.
    alFallar: ({ comanda, error }) =>
      avisar.error('No se imprimió la comanda', {
        descripcion: `${etiquetaComanda(comanda)}: ${(error || 'error al imprimir').replace(/\.$/, '')}. Reimprímela desde "Comandera".`,
      }),
  })
  return <IndicadorComandera estacion={estacion} />
}
