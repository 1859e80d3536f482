/*
 * Draws the bar at the top of the kitchen screen: where it is, how many rounds there are, the
 * state of the connection and the buttons. The data and the actions to refresh or leave come from
 * the parent, and the only state held here is whether the summary is open. The time-clock link
 * looks at the session by itself, and the clock ticks in its own component, which keeps its hook
 * out of the header.
 */
import { ClipboardList, Clock, LogOut, RefreshCw, Wifi, WifiOff, Zap } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Link } from 'react-router'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { ENTRE_CONSULTAS_MS } from '@/kitchen/comandas/CocinaEnVivo.ts'
import { DialogoResumen } from '@/kitchen/pantalla/DialogoResumen.tsx'
import type { ResumenAllDay } from '@/kitchen/pantalla/resumenAllDay.ts'
import { useCadaSegundo } from '@/kitchen/pantalla/useCadaSegundo.ts'
import { estilosBoton } from '@/ui/estilosBoton.ts'
import { LugarDePendientes } from '@/ui/LugarDePendientes.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * From best to worst: live updates, periodic reading in place of them, and no connection at all.
 */
type EstadoLinea = 'ok' | 'respaldo' | 'caida'

/**
 * Built from the interval that the polling code exports, so the text follows if that changes. A
 * value of 15,000 would read "15 s".
 */
const CADA = `${ENTRE_CONSULTAS_MS / 1_000} s`
/**
 * The header looks this up by linea, so each EstadoLinea needs an entry. The short text is for the
 * pill, and detalle is the longer explanation in its tooltip.
 */
const PILDORAS = {
  ok: { texto: 'En línea', detalle: 'Conectado en tiempo real', Icono: Wifi, clases: 'text-success' },
  respaldo: {
    texto: `Cada ${CADA}`,
    detalle: `Tiempo real caído: la pantalla se actualiza cada ${CADA}`,
    Icono: Zap,
    clases: 'text-warning',
  },
  caida: {
    texto: 'Sin conexión',
    detalle: 'Sin conexión — reintentando. Las comandas en pantalla pueden no estar al día.',
    Icono: WifiOff,
    clases: 'animate-pulse text-destructive',
  },
}

interface EncabezadoCocinaProps {
  readonly titulo: string
  /**
   * Null leaves the line under the title empty; the rest of the header does not depend on it.
   */
  readonly sucursal: string | null
  readonly comandas: number
  readonly linea: EstadoLinea
  readonly resumen: ResumenAllDay
  readonly actualizar: () => void
  readonly salir: () => void
}

export function EncabezadoCocina({
  titulo,
  sucursal,
  comandas,
  linea,
  resumen,
  actualizar,
  salir,
}: EncabezadoCocinaProps) {
  // The dialog stays rendered while this is false and is told so through abierto. It receives the
  // same resumen as the badge, so both show the same number of pieces.
  const [conResumen, setConResumen] = useState(false)
  const { texto, detalle, Icono, clases } = PILDORAS[linea]
  // The badge on the summary button is left out at zero. On narrow screens the connection text is
  // hidden from sight only, so a screen reader still finds it beside the icon, which is
  // aria-hidden.
  return (
    <header className="flex items-center gap-1 border-b bg-card px-2 py-1.5 sm:gap-2 sm:px-4">
      <div className="min-w-0">
        <h1 className="truncate text-xl font-bold sm:text-2xl">{titulo}</h1>
        <p className="truncate text-sm text-muted-foreground">{sucursal}</p>
      </div>
      <p className="shrink-0 text-sm text-muted-foreground tabular-nums max-sm:hidden sm:text-base">
        {cuantos(comandas, 'comanda')}
      </p>
      <p
        title={detalle}
        className={unirClases('mr-auto flex shrink-0 items-center gap-1.5 px-1 font-semibold', clases)}
      >
        <Icono aria-hidden className="size-5" />
        <span className="max-md:sr-only">{texto}</span>
      </p>
      <LugarDePendientes />
      <BotonEncabezado
        titulo="Resumen all-day (total por platillo)"
        icono={<ClipboardList />}
        onClick={() => setConResumen(true)}
      >
        {resumen.piezas > 0 && (
          <span className="absolute -top-0.5 -right-0.5 min-w-6 rounded-full bg-primary px-1.5 text-center text-sm font-bold text-primary-foreground tabular-nums inset-ring inset-ring-orilla">
            {resumen.piezas}
          </span>
        )}
      </BotonEncabezado>
      <EnlaceChecador />
      <Reloj />
      <BotonEncabezado titulo="Actualizar" icono={<RefreshCw />} onClick={actualizar} />
      <BotonEncabezado titulo="Salir de la estación" icono={<LogOut />} onClick={salir} />
      <DialogoResumen abierto={conResumen} onCerrar={() => setConResumen(false)} resumen={resumen} />
    </header>
  )
}

interface BotonEncabezadoProps {
  readonly titulo: string
  readonly icono: ReactNode
  readonly onClick: () => void
  readonly children?: ReactNode
}

/**
 * A button with only an icon to see, so titulo is repeated as hidden text to give it a name for
 * screen readers. The children come last, and the relative position of the button is what lets a
 * badge sit at its corner.
 */
function BotonEncabezado({ titulo, icono, onClick, children }: BotonEncabezadoProps) {
  return (
    <button
      type="button"
      title={titulo}
      onClick={onClick}
      className="relative grid size-13 shrink-0 place-items-center rounded-xl active:bg-accent [&_svg]:size-6"
    >
      {icono}
      <span className="sr-only">{titulo}</span>
      {children}
    </button>
  )
}

/** A cook's way to the time clock; a tablet that belongs to nobody does not offer it. */
export function EnlaceChecador() {
  const { role } = useAuth()
  // Any other role, or none, gets no link at all rather than a disabled one.
  if (role !== 'cocinero') return null
  return (
    <Link
      to="/pos/checador"
      title="Reloj checador: entrada, comida y salida"
      className={unirClases(estilosBoton({ variant: 'outline' }), 'h-13 max-sm:w-13 max-sm:px-0')}
    >
      <Clock aria-hidden />
      <span className="max-sm:sr-only">Checar</span>
    </Link>
  )
}

function Reloj() {
  // The h23 cycle makes the hours run from 00 to 23, so half past midnight reads 00:30 and not
  // 24:30.
  const hora = useCadaSegundo((ahora) =>
    formatearFecha(ahora, { hour: '2-digit', minute: '2-digit', second: '2-digit', hourCycle: 'h23' }),
  )
  return <time className="px-1 text-xl font-semibold tabular-nums max-md:hidden">{hora}</time>
}
