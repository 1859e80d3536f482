/*
 * Shows either the screen from which a run is started or the progress of one. `useGeneracion` owns
 * the run, the clock and the quota; clicks go back to it, and the phase it returns decides which
 * screen is drawn. An error of the run is shown on the start screen, where the same button then
 * offers another try. A quota that is still loading or cannot be read leaves that button enabled;
 * a quota that is used up or a paused run disables it.
 */
import { CircleAlert, CircleCheck, CircleDashed, RotateCcw, WandSparkles } from 'lucide-react'
import type { ApiSitioIA, CuotaIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { AvanceGeneracion } from '@/builder/ia/generacion/AvanceGeneracion.tsx'
import { useGeneracion } from '@/builder/ia/generacion/useGeneracion.ts'
import { TituloPaso } from '@/builder/ia/pasos/TituloPaso.tsx'
import { Button } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import type { ArchivoBorrador } from '../../../../supabase/functions/_comun/BorradorIA.ts'

interface PasoGeneracionProps {
  readonly api: ApiSitioIA
  readonly borrador: BorradorIA
  /**
   * Awaited before the backend is asked to start; if it rejects, the run does not start and its
   * message is shown as the error.
   */
  readonly onIniciar: () => Promise<void>
  /**
   * Called at most once for each run, with the row that holds the result.
   */
  readonly onListo: (borrador: BorradorIA) => void
  readonly onAtras: () => void
  /** The run goes on without anybody who looks. */
  readonly onVolverDespues: () => void
}

/** The third step: has the site made, and shows how far it is. */
export function PasoGeneracion({
  api,
  borrador,
  onIniciar,
  onListo,
  onAtras,
  onVolverDespues,
}: PasoGeneracionProps) {
  const { run, ahora, cuota, iniciar, reintentar, pausar, reanudar } = useGeneracion({
    api,
    borrador,
    onIniciar,
    onListo,
  })
  const { fase, etapas, error } = run

  // While starting, progress is shown even before there are stages. Once running it needs them,
  // and without them the start screen stays.
  if (fase === 'iniciando' || (fase === 'corriendo' && etapas)) {
    return (
      <AvanceGeneracion
        run={run}
        ahora={ahora}
        onReintentar={reintentar}
        onAtras={onAtras}
        onSalir={() => {
          // Pausing tells the hook to stop following the row and asking for stages, before the
          // screens around this one take over. Nothing is sent to the backend to stop the run.
          pausar()
          onVolverDespues()
        }}
      />
    )
  }
  // Icon and label of the button both follow `error`, so they change together.
  const Icono = error ? RotateCcw : WandSparkles
  return (
    <div className="grid gap-6">
      <TituloPaso titulo="Todo listo para generar">
        La IA revisará tus archivos y te propondrá un sitio completo. Antes de publicar podrás cambiar todo.
      </TituloPaso>
      <Requisitos archivos={borrador.archivos} />
      <UsoDelMes cuota={cuota} />
      {error && (
        <p role="alert" className="flex gap-2 rounded-xl border border-destructive p-4 text-destructive">
          <CircleAlert aria-hidden className="mt-0.5 size-5 shrink-0" />
          {error}
        </p>
      )}
      {fase === 'pausado' && (
        <p>
          Tu sitio se está generando.{' '}
          <Button variant="link" onClick={reanudar}>
            Ver avance
          </Button>
        </p>
      )}
      <div className="flex justify-between gap-3">
        <Button size="lg" variant="outline" onClick={onAtras}>
          Atrás
        </Button>
        <Button
          size="lg"
          disabled={cuota?.disponible === false || fase === 'pausado'}
          onClick={() => void iniciar()}
        >
          <Icono aria-hidden />
          {error ? 'Intentar de nuevo' : 'Generar mi sitio'}
        </Button>
      </div>
    </div>
  )
}

/**
 * Informs without blocking: a draft with no logo, photos or menu can still be generated, since the
 * button does not look at these counts.
 */
function Requisitos({ archivos }: { readonly archivos: readonly ArchivoBorrador[] }) {
  const cuantos = (cual: ArchivoBorrador['tipo']) => archivos.filter(({ tipo }) => tipo === cual).length
  const [logos, fotos, menus] = [cuantos('logo'), cuantos('foto'), cuantos('menu')]
  // Also worked out for zero files, but then the row says "Sin menú" instead.
  const deMenu = menus === 1 ? '1 archivo de menú' : `${menus} archivos de menú`
  return (
    <ul className="grid gap-2">
      <RenglonRequisito ok={logos > 0} texto={logos > 0 ? 'Logo' : 'Sin logo'} />
      <RenglonRequisito ok={fotos > 0} texto={fotos === 1 ? '1 foto' : `${fotos} fotos`} />
      <RenglonRequisito ok={menus > 0} texto={menus > 0 ? deMenu : 'Sin menú'} />
    </ul>
  )
}

function RenglonRequisito({ ok, texto }: { readonly ok: boolean; readonly texto: string }) {
  const Icono = ok ? CircleCheck : CircleDashed
  return (
    <li className={unirClases('flex items-center gap-2.5', !ok && 'text-muted-foreground')}>
      <Icono aria-hidden className={unirClases('size-5 shrink-0', ok && 'text-success')} />
      {texto}
    </li>
  )
}

/** `cuota` is null when it cannot be read, undefined until it has been. */
function UsoDelMes({ cuota }: { readonly cuota: CuotaIA | null | undefined }) {
  // Catches null and undefined alike; the text inside tells a failed read from one under way.
  if (!cuota) {
    return (
      <p className="rounded-xl bg-muted p-4 text-sm text-muted-foreground">
        {cuota === null
          ? 'No pudimos leer cuántas generaciones te quedan.'
          : 'Revisando tus generaciones disponibles…'}
      </p>
    )
  }
  // `disponible` is taken as the backend gives it, not worked out from the counts shown beside it.
  const { usadas_mes, limite_mes, secciones_usadas, secciones_limite, disponible } = cuota
  return (
    <div className="grid gap-1 rounded-xl bg-muted p-4 text-sm text-pretty text-muted-foreground">
      <p>
        Este mes llevas{' '}
        <strong className="text-foreground">
          {usadas_mes} de {limite_mes}
        </strong>{' '}
        generaciones completas y {secciones_usadas} de {secciones_limite} secciones regeneradas. Solo cuentan
        las que terminan.
      </p>
      {!disponible && <p className="text-destructive">Ya usaste las de este mes. Se renuevan el día 1.</p>}
    </div>
  )
}
