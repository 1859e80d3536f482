/*
 * Shows the state of the kitchen's print station as one button in the header. Label, icon and
 * colour all follow from `estado`, and pressing the button opens the panel with the same
 * `estacion`. A new state needs a label before the types pass, but the icon and the colour would
 * silently treat it as a failure through their `default`.
 */
import { ChevronDown, LoaderCircle, Printer, TriangleAlert } from 'lucide-react'
import type { EstacionComandas } from '@/printing/EstacionComandas.ts'
import type { EstadoEstacion } from '@/printing/estacion/EstadoEstacion.ts'
import { PanelComandera } from '@/printing/estacion/PanelComandera.tsx'
import { Button } from '@/ui/Button.tsx'
import { Emergente, EmergenteContenido, EmergenteDisparador } from '@/ui/Emergente.tsx'
import { unirClases } from '@/ui/unirClases.ts'

const ETIQUETAS: Readonly<Record<EstadoEstacion, string>> = {
  apagada: '',
  buscando_qz: 'buscando impresión…',
  sin_qz: 'sin impresión aquí',
  sin_impresora: 'sin impresora',
  pausada: 'apagada aquí',
  imprimiendo: 'imprimiendo…',
  fallo: 'falló',
  lista: 'lista',
}

/**
 * The words of these states appear from `xl` on, those of the others only from `2xl`. The
 * `aria-label` names the state at every width.
 */
const SIN_PAPEL: ReadonlySet<EstadoEstacion> = new Set(['sin_qz', 'sin_impresora', 'pausada', 'fallo'])

/** The print station in the till's header; nothing where the branch prints no kitchen tickets. */
export function IndicadorComandera({ estacion }: { readonly estacion: EstacionComandas }) {
  const { estado, avisos } = estacion
  // Past this line 'apagada' is out, so the `default` of the icon and of the colour covers exactly
  // the four states in `SIN_PAPEL`.
  if (estado === 'apagada') return null
  return (
    <Emergente>
      <EmergenteDisparador asChild>
        <Button
          variant="outline"
          title="Comandera (impresora de cocina)"
          aria-label={`Comandera: ${ETIQUETAS[estado]}`}
          className={unirClases('max-md:px-2.5', colorDe(estado, avisos.length > 0))}
        >
          <IconoDeEstado estado={estado} />
          {/* Words that come and go with each print would break the header's row, and move the dishes under a finger. What
              keeps the kitchen without paper is said wherever there is room. */}
          <span className="hidden xl:inline">
            Comandera
            <span className={unirClases(!SIN_PAPEL.has(estado) && 'hidden 2xl:inline')}>
              : {ETIQUETAS[estado]}
            </span>
          </span>
          <ChevronDown aria-hidden className="hidden opacity-60 xl:block" />
        </Button>
      </EmergenteDisparador>
      <EmergenteContenido className="w-96">
        <PanelComandera estacion={estacion} />
      </EmergenteContenido>
    </Emergente>
  )
}

function IconoDeEstado({ estado }: { estado: EstadoEstacion }) {
  switch (estado) {
    case 'imprimiendo':
    case 'buscando_qz':
      return <LoaderCircle aria-hidden className="animate-spin" />
    case 'lista':
      return <Printer aria-hidden />
    default:
      return <TriangleAlert aria-hidden />
  }
}

/**
 * Notices only dim a station that works: 'lista' with one notice turns from success to warning,
 * while 'fallo' stays destructive with or without notices.
 */
function colorDe(estado: EstadoEstacion, conAvisos: boolean): string {
  switch (estado) {
    case 'lista':
    case 'imprimiendo':
      return conAvisos ? 'text-warning' : 'text-success'
    case 'buscando_qz':
      return 'text-muted-foreground'
    default:
      return 'text-destructive'
  }
}
