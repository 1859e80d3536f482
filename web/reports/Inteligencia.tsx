/*
 * Compares the chosen period with the one before, for the current branch or for all of them. The
 * switch and the period buttons change local state, which `useInteligencia` turns into a new
 * reading. Until that arrives, the earlier figures come back as placeholder data: they stay
 * mounted but hidden behind the loading notice. The failure screen appears only when there are no
 * figures at all to show.
 */
import { Activity, useState } from 'react'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { CuerpoInteligencia } from '@/reports/inteligencia/CuerpoInteligencia.tsx'
import {
  type PeriodoDeInteligencia,
  periodosDeInteligencia,
} from '@/reports/inteligencia/periodosDeInteligencia.ts'
import { useInteligencia } from '@/reports/inteligencia/useInteligencia.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { Segmentos } from '@/ui/Segmentos.tsx'

/** A whole period against the one before, and the reasons behind it. */
export default function Inteligencia() {
  // The switch for all branches is drawn only where there is more than one.
  const { branches, currentBranchId } = useBranch()
  // Holds the whole entry, as the reading needs its `dias` and the buttons its `valor`. An unknown
  // value keeps the entry from before.
  const [periodo, setPeriodo] = useState<PeriodoDeInteligencia>(periodosDeInteligencia[0])
  const [todas, setTodas] = useState(false)
  // A null branch asks for all of them, so it cannot also mean that none is known yet; the third
  // argument says that separately.
  const { data, isPlaceholderData, isError, isFetching, refetch } = useInteligencia(
    todas ? null : currentBranchId,
    periodo.dias,
    currentBranchId !== null,
  )
  return (
    <Layout>
      <PageHeader titulo="Inteligencia">
        {branches.length > 1 && (
          // biome-ignore lint/a11y/noLabelWithoutControl: the switch is a button, which a label may hold
          <label className="flex min-h-11 items-center gap-2.5 pr-2 text-sm">
            <Interruptor valor={todas} onCambio={setTodas} />
            {todas ? 'Todas las sucursales' : 'Solo esta sucursal'}
          </label>
        )}
        <Segmentos
          aria-label="Periodo"
          valor={periodo.valor}
          onCambio={(valor) =>
            setPeriodo((antes) => periodosDeInteligencia.find((uno) => uno.valor === valor) ?? antes)
          }
          opciones={periodosDeInteligencia}
          className="w-72"
        />
      </PageHeader>
      {isError && !data && (
        <EstadoFallido
          titulo="No se pudieron cargar los datos."
          onReintentar={refetch}
          reintentando={isFetching}
        />
      )}
      {!isError && (!data || isPlaceholderData) && <Cargando>Cargando datos…</Cargando>}
      {data && (
        // Out of sight it keeps what was chosen and explained, until the figures of the new period are there.
        <Activity mode={isPlaceholderData ? 'hidden' : 'visible'}>
          <CuerpoInteligencia lecturas={data} periodo={periodo} />
        </Activity>
      )}
    </Layout>
  )
}
