/*
 * Offers the segmented choices for a section's height, text alignment and text colour, which the
 * design panels of the opening and of the other sections share. They hold no state: the shown
 * value is worked out from the style `e`, and a choice goes straight to `set` with a label of its
 * own, so that different controls are separate steps back.
 */
import type { ReactNode } from 'react'
import { ControlSegmentado } from '@/builder/controles/ControlSegmentado.tsx'
import type { PonerEstilo } from '@/builder/estilo/PonerEstilo.ts'
import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'

interface ControlDeEstiloProps {
  readonly e: EstiloSeccion
  readonly set: PonerEstilo
}

const ALTURAS_SECCION = [
  { v: 'compacto', t: 'Compacta' },
  { v: 'medio', t: 'Media' },
  { v: 'alto', t: 'Alta' },
  { v: 'pantalla', t: 'Pantalla' },
] as const

/** A control with its name above it. */
export function Rotulado({ nombre, children }: { readonly nombre: string; readonly children: ReactNode }) {
  return (
    <div className="grid gap-1.5">
      <p className="text-sm font-medium">{nombre}</p>
      {children}
    </div>
  )
}

/**
 * The stored height is looked up among the options; one that is missing or unknown shows as
 * `porOmision`, which is not written until somebody chooses.
 */
export function ControlAltura({
  e,
  set,
  porOmision,
}: ControlDeEstiloProps & { readonly porOmision: 'medio' | 'alto' }) {
  return (
    <Rotulado nombre="Altura">
      <ControlSegmentado
        etiqueta="Altura"
        valor={ALTURAS_SECCION.find(({ v }) => v === e.alto)?.v ?? porOmision}
        opciones={ALTURAS_SECCION}
        onCambiar={(alto) => set({ alto }, 'alto')}
      />
    </Rotulado>
  )
}

/**
 * The caller names the left option, because the text may stand at the bottom left or simply at the
 * left. Alignments other than the two offered show as `porOmision`.
 */
export function ControlAlineacion({
  e,
  set,
  izquierda,
  porOmision,
}: ControlDeEstiloProps & { readonly izquierda: string; readonly porOmision: 'izquierda' | 'centro' }) {
  const { alineacion } = e
  return (
    <Rotulado nombre="Texto">
      <ControlSegmentado
        etiqueta="Alineación del texto"
        valor={alineacion === 'izquierda' || alineacion === 'centro' ? alineacion : porOmision}
        opciones={[
          { v: 'izquierda', t: izquierda },
          { v: 'centro', t: 'Al centro' },
        ]}
        onCambiar={(nueva) => set({ alineacion: nueva }, 'alineacion')}
      />
    </Rotulado>
  )
}

/**
 * Automatic is the absence of a tone: choosing it sets the field to undefined, which removes it,
 * and a missing tone shows as `auto` again.
 */
export function ControlTono({ e, set }: ControlDeEstiloProps) {
  return (
    <Rotulado nombre="Color del texto">
      <ControlSegmentado
        etiqueta="Color del texto"
        valor={e.tono ?? 'auto'}
        opciones={[
          { v: 'auto', t: 'Automático' },
          { v: 'claro', t: 'Blanco' },
          { v: 'oscuro', t: 'Oscuro' },
        ]}
        onCambiar={(tono) => set({ tono: tono === 'auto' ? undefined : tono }, 'tono')}
      />
    </Rotulado>
  )
}
