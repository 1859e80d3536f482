/*
 * Reads one branch's kitchen day from the backend and shows it under a header with a date picker.
 * The chosen day and the branch form the query key, so changing either leads to another read.
 * Today is read again at an interval, while a past day is not polled. The result goes down whole
 * to CuerpoPanel, and a failed read keeps earlier data on screen if there is any.
 */
import { useQuery } from '@tanstack/react-query'
import { ChefHat, MonitorPlay } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { CuerpoPanel } from '@/kitchen/panel/CuerpoPanel.tsx'
import type { DatosPanel } from '@/kitchen/panel/DatosPanel.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

const ENTRE_LECTURAS_MS = 20_000

/** How the branch's kitchen works today, or worked on another day. */
export function PanelCocina() {
  const { currentBranchId: branchId } = useBranch()
  const hoy = fechaHoyEnZona()
  // Null means today, not "nothing chosen". The day then follows hoy on a later render after
  // midnight, where a stored date would stay on yesterday. The picker's handler keeps this up by
  // storing null when today is picked, and it ignores an empty or future date.
  const [elegido, setElegido] = useState<string | null>(null)
  const dia = elegido ?? hoy
  const enVivo = dia === hoy
  // For a past day refetchInterval is false, which turns polling off. With retry off, a failure
  // shows at once instead of after several silent attempts.
  const { data, error, dataUpdatedAt, isFetching, refetch } = useQuery({
    queryKey: ['cocina-panel', branchId, dia],
    // The empty string only satisfies the type: enabled holds the automatic read back while
    // branchId is null.
    queryFn: () => leerPanel(branchId ?? '', dia),
    enabled: branchId !== null,
    refetchInterval: enVivo && ENTRE_LECTURAS_MS,
    retry: false,
  })

  // An error without data takes the place of the body and offers a retry; an error with data is
  // one line above the old figures. The loading text also covers the time when no branch is known.
  return (
    <Layout>
      <PageHeader
        titulo="Cocina"
        icono={ChefHat}
        descripcion={
          enVivo && data
            ? `En vivo · actualizado ${horaExacta(dataUpdatedAt)}`
            : 'Cómo trabajó la cocina ese día'
        }
      >
        <EntradaFecha
          aria-label="Día"
          max={hoy}
          valor={dia}
          onCambio={(fecha) => fecha && fecha <= hoy && setElegido(fecha === hoy ? null : fecha)}
          className="w-40"
        />
        <Button asChild variant="outline">
          <Link to="/pos/reportes?tab=tiempos">Historial</Link>
        </Button>
        <Button asChild>
          <Link to="/pos/cocina?pantalla=1">
            <MonitorPlay aria-hidden />
            Abrir pantalla de cocina
          </Link>
        </Button>
      </PageHeader>
      {error && !data && (
        <EstadoFallido
          titulo="No se pudo leer la cocina"
          texto={<span className="text-destructive">{mensajeDeError(error)}</span>}
          onReintentar={refetch}
          reintentando={isFetching}
        />
      )}
      {error && data && (
        <p role="alert" className="pb-5 text-sm text-destructive">
          {mensajeDeError(error)}
        </p>
      )}
      {data && <CuerpoPanel datos={data} enVivo={enVivo} />}
      {!data && !error && <Cargando>Cargando cocina…</Cargando>}
    </Layout>
  )
}

/** With AM or PM, which the restaurants' own formats spell in several ways. */
const horaExacta = (momento: number) =>
  formatoDeFecha('en-US', { timeStyle: 'medium', timeZone: zonaHorariaActiva() }).format(momento)

/**
 * throwOnError matters because only data is taken from the answer: without it a backend error
 * would be dropped here and useQuery would not learn of it.
 */
async function leerPanel(p_branch: string, p_fecha: string): Promise<DatosPanel> {
  const { data } = await clienteBackend
    .rpc('cocina_panel', { p_branch, p_fecha })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return conForma<DatosPanel>(data)
}
