/*
 * Reads the kitchen settings of the current branch and, once they are there, offers the forms for
 * the colour thresholds, the two PINs and the link to the screens. The query result decides what
 * is shown: a row opens the forms, null means the branch has none, and undefined means an error or
 * a reading still under way. The PIN forms take their branch from the row that was read.
 */
import { useQuery } from '@tanstack/react-query'
import { Timer } from 'lucide-react'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { claveDeAjustes, leerAjustes } from '@/kitchen/ajustes/ajustesCocina.ts'
import { CambioDePin } from '@/kitchen/ajustes/CambioDePin.tsx'
import { FormularioTiempos } from '@/kitchen/ajustes/FormularioTiempos.tsx'
import { LigaDePantallas } from '@/kitchen/ajustes/LigaDePantallas.tsx'
import { TarjetaDeAjustes } from '@/kitchen/ajustes/TarjetaDeAjustes.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

/** When the kitchen's screens change colour, what opens them, and where they are. */
export function TarjetaTiemposCocina() {
  // The id can be null, which holds the query back and leaves the spinner showing.
  const { currentBranchId: branchId, currentBranch } = useBranch()
  const {
    data: ajustes,
    isError,
    isFetching,
    refetch,
  } = useQuery({
    queryKey: claveDeAjustes(branchId),
    // The fallback is there for the parameter's type; enabled keeps the query from running while
    // the id is null.
    queryFn: () => leerAjustes(branchId ?? ''),
    // Without a branch, the settings of any branch would be read, and that branch's PIN would be changed.
    enabled: branchId !== null,
  })
  // The closed card sums up thresholds of 10 and 15 as "10 · 15 min", and shows no value while the
  // red one is unset. Settings already read win over isError, so a later failed reading does not
  // remove the forms.
  return (
    <TarjetaDeAjustes
      icono={Timer}
      titulo="Tiempos de la pantalla de cocina"
      valor={ajustes?.minutos_rojo ? `${ajustes.minutos_amarillo} · ${ajustes.minutos_rojo} min` : undefined}
      texto="Cuándo cambia de color cada comanda, contando desde que entra a cocina"
    >
      {ajustes ? (
        <>
          <FormularioTiempos ajustes={ajustes} />
          <div className="grid items-start gap-x-8 gap-y-5 border-t pt-5 lg:grid-cols-2 xl:grid-cols-3">
            <CambioDePin
              branchId={ajustes.branch_id}
              campo="pin_code"
              id="pin_cocina"
              etiqueta="PIN general de la pantalla de cocina"
              ayuda="Abre la pantalla con todas las comandas de esta sucursal. Cada área tiene su propio PIN arriba."
            />
            <CambioDePin
              branchId={ajustes.branch_id}
              campo="pin_expedidor"
              id="pin_expedidor"
              etiqueta="PIN del expedidor"
              ayuda={
                'Quien tacha y marca "Listo". Sin PIN de expedidor, ese modo queda apagado, salvo que solo haya un área: entonces lo hace su pantalla.'
              }
            />
            {currentBranch && <LigaDePantallas sucursal={currentBranch} />}
          </div>
        </>
      ) : ajustes === null ? (
        <p className="text-sm text-muted-foreground">Esta sucursal no tiene ajustes de cocina.</p>
      ) : isError ? (
        <EstadoFallido
          titulo="No se pudieron leer los ajustes de cocina"
          onReintentar={refetch}
          reintentando={isFetching}
        />
      ) : (
        <Cargando />
      )}
    </TarjetaDeAjustes>
  )
}
