import { useId } from 'react'
import { Deslizador } from '@/builder/controles/Deslizador.tsx'
import { MuestrasColor } from '@/builder/controles/MuestrasColor.tsx'
import type { PonerEstilo } from '@/builder/estilo/PonerEstilo.ts'
import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'
import { Interruptor } from '@/ui/Interruptor.tsx'

interface ControlCapaProps {
  readonly e: EstiloSeccion
  readonly set: PonerEstilo
  /** Whether the section draws a gradient behind its text, which can be taken away. */
  readonly degradado?: boolean
  /** The opacity that the page shows as long as none is set. */
  readonly porOmision?: number
}

const COLORES_CAPA = ['#000000', '#1c1917', '#0f172a', '#ffffff']
const OPACIDAD_MAXIMA = 95
/** A colour that is chosen has to be seen. */
const OPACIDAD_AL_ELEGIR = 40

/** The layer between a background and the text on it. */
export function ControlCapa({ e, set, degradado = false, porOmision = 0 }: ControlCapaProps) {
  const idDegradado = useId()
  const opacidad = e.capa_opacidad ?? porOmision
  const color = e.capa_color ?? '#000000'
  const elegir = (etiqueta: string) => (capa_color: string) =>
    set({ capa_color, capa_opacidad: opacidad || OPACIDAD_AL_ELEGIR }, etiqueta)
  return (
    <fieldset className="grid min-w-0 gap-2">
      <legend className="mb-1.5 text-sm font-medium">Capa encima del fondo</legend>
      <MuestrasColor
        colores={COLORES_CAPA}
        valor={color}
        nombre="Capa de color"
        otro="Otro color de capa"
        porOmision={color}
        onElegir={elegir('capa')}
        onOtro={elegir('capa-color')}
      />
      <Deslizador
        etiqueta="Opacidad"
        valor={opacidad}
        maximo={OPACIDAD_MAXIMA}
        onCambio={(capa_opacidad) => set({ capa_opacidad, capa_color: color }, 'capa-opacidad')}
      />
      {degradado && (
        <div className="flex min-h-11 items-center justify-between gap-3 text-sm">
          <label htmlFor={idDegradado}>Degradado para que el texto se lea</label>
          <Interruptor
            id={idDegradado}
            valor={e.degradado !== false}
            onCambio={(con) => set({ degradado: con ? undefined : false }, 'degradado')}
          />
        </div>
      )}
    </fieldset>
  )
}
