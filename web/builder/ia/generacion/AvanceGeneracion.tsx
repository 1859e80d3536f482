/*
 * Draws a generation run from what it is given and keeps no state of its own. The plan, the time
 * and the refusals go through resumenEtapas, and its summary decides between three views:
 * preparing, running, and failed. The buttons just call back; retrying, going back and leaving are
 * the caller's work.
 */
import { Sparkles } from 'lucide-react'
import type { EstadoGeneracion } from '@/builder/ia/generacion/EstadoGeneracion.ts'
import { IconoEstadoEtapa } from '@/builder/ia/generacion/IconoEstadoEtapa.tsx'
import { etiquetaEtapa, resumenEtapas } from '@/builder/ia/generacion/resumenEtapas.ts'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface AvanceGeneracionProps {
  readonly run: EstadoGeneracion
  /**
   * The present in milliseconds, on the same scale as `run.inicio`. The clock on the screen moves
   * when the caller renders with a new value.
   */
  readonly ahora: number
  readonly onReintentar: () => void
  readonly onAtras: () => void
  readonly onSalir: () => void
}

/**
 * The order of the rows on the screen. Each name is also a key of the summary.
 */
const ETAPAS = ['analizar', 'menu', 'redactar'] as const

/** The run while it goes on: its stages, how long it takes, and what to do when one has failed. */
export function AvanceGeneracion({ run, ahora, onReintentar, onAtras, onSalir }: AvanceGeneracionProps) {
  // Null until there is a plan; then the loading line takes the place of the rows and the bar is
  // left out. The refusals are passed along because they are kept in the run, not in the plan.
  const resumen = run.etapas && resumenEtapas(run.etapas, ahora, run.rechazos)
  const hayError = resumen?.hayError ?? false
  // The elapsed time is held at zero or more, since a resumed run takes its beginning from times
  // stored with the plan, which may be ahead of this device's clock. Without a beginning it shows
  // 0:00. The bar starts at 4 so that something can be seen at once: an `avance` of 0 gives 4, and
  // 0.5 gives 50.
  return (
    <div className="mx-auto grid w-full max-w-lg gap-5 py-4">
      <div className="grid justify-items-center gap-2 text-center">
        <span className="grid size-14 place-items-center rounded-2xl bg-primary text-primary-foreground">
          <Sparkles aria-hidden className={unirClases('size-7', !hayError && 'animate-pulse')} />
        </span>
        <h2 className="font-display text-xl font-semibold">
          {hayError ? 'Algo no salió bien' : 'Armando tu sitio'}
        </h2>
        <p className="text-pretty text-muted-foreground">
          {hayError
            ? 'Lo demás ya quedó guardado: reintenta solo lo que falló.'
            : 'Suele tardar de 2 a 4 minutos.'}{' '}
          {/* Read aloud every second, nothing else would be heard. */}
          <span aria-hidden className="tabular-nums">
            {enReloj(Math.max(0, ahora - (run.inicio ?? ahora)))}
          </span>
        </p>
      </div>
      <div role="status" className="grid gap-2">
        {resumen ? (
          ETAPAS.map((etapa) => {
            // A skipped stage keeps its row and is greyed like one that is waiting.
            const { estado, error } = resumen[etapa]
            return (
              <div
                key={etapa}
                className={unirClases(
                  'flex gap-3 rounded-xl border px-4 py-3',
                  estado === 'error' && 'border-destructive',
                  estado === 'listo' && 'font-medium',
                  (estado === 'pendiente' || estado === 'omitida') && 'text-muted-foreground',
                )}
              >
                <IconoEstadoEtapa estado={estado} />
                <div className="min-w-0">
                  <p>{etiquetaEtapa(etapa, resumen)}</p>
                  {estado === 'error' && <p className="text-sm text-destructive">{error}</p>}
                </div>
              </div>
            )
          })
        ) : (
          <Cargando>Preparando…</Cargando>
        )}
      </div>
      {resumen && <BarraAvance aria-label="Avance" valor={Math.max(4, resumen.avance * 100)} />}
      {hayError ? (
        <div className="flex flex-wrap justify-center gap-2">
          <Button size="lg" onClick={onReintentar}>
            Reintentar lo que falló
          </Button>
          <Button size="lg" variant="outline" onClick={onAtras}>
            Cambiar archivos o respuestas
          </Button>
        </div>
      ) : (
        <div className="grid justify-items-center gap-2">
          <Button variant="outline" onClick={onSalir}>
            Volver más tarde
          </Button>
          <p className="text-center text-sm text-pretty text-muted-foreground">
            Puedes salir de esta pantalla: lo que ya empezó sigue en el servidor y, cuando vuelvas,
            continuamos desde donde se quedó.
          </p>
        </div>
      )}
    </div>
  )
}

/**
 * Minutes and seconds: 125,000 ms gives 2:05. Hours are not split off, so 3,600,000 ms gives
 * 60:00. It expects zero or more, which the caller sees to.
 */
function enReloj(ms: number): string {
  const segundos = Math.floor((ms % 60_000) / 1_000)
  return `${Math.floor(ms / 60_000)}:${String(segundos).padStart(2, '0')}`
}
