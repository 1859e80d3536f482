/*
 * Edits the theme of a whole site: style, fonts, dark mode and three colours, with warnings about
 * the palette below them. It is fully controlled: the values come from `tema`, and a change sends
 * a complete new theme through `onCambiar`, copied from the current one with one part replaced.
 * The key sent along decides what is taken back together. The only side effect is asking for the
 * fonts of the styles on offer when the panel appears.
 */
import { Moon, TriangleAlert } from 'lucide-react'
import { useEffect } from 'react'
import { GrupoOpciones } from '@/builder/controles/GrupoOpciones.tsx'
import { avisosDePaleta } from '@/builder/estilo/avisosDePaleta.ts'
import { Rotulado } from '@/builder/estilo/ControlesDeTexto.tsx'
import { SelectorTipografia } from '@/builder/estilo/SelectorTipografia.tsx'
import { cargarFuentesDeEstilo } from '@/core/tema/cargarFuentes.ts'
import { ESTILOS_SITIO, IDS_ESTILOS_SITIO } from '@/core/tema/estilosSitio.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import { esColorHex } from '@/site/documento/fondoSeccion.ts'
import { Entrada } from '@/ui/Entrada.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { SelectorColor } from '@/ui/SelectorColor.tsx'

export interface PanelEstiloSitioProps {
  readonly tema: TemaSitio
  /** Changes with the same key that follow each other closely are one step back. */
  readonly onCambiar: (tema: TemaSitio, clave: string) => void
  /** What the choice of the style is called. */
  readonly rotulo?: string
  /** The style's own fonts are not up for choice. */
  readonly sinTipografia?: boolean
  /** What to do about colours that are hard to see, below what is said about them. */
  readonly consejo?: string
}

/**
 * The first item is the field in `tema.colores` and also ends the undo key; the second is the text
 * beside it and part of the names read aloud.
 */
const COLORES = [
  ['primario', 'Principal (botones y títulos)'],
  ['secundario', 'Secundario (bandas y pie)'],
  ['acento', 'Acento (detalles)'],
] as const

/** How the whole site looks: its style, fonts and colours. */
export function PanelEstiloSitio({
  tema,
  onCambiar,
  sinTipografia,
  consejo,
  rotulo = 'Estilo',
}: PanelEstiloSitioProps) {
  const { colores, modo } = tema
  // Anything but `oscuro` counts as light; the switch writes one of the two words, never a missing
  // value.
  const oscuro = modo === 'oscuro'
  // Worked out on each render, so the warnings follow the colours as they are typed. Each text is
  // also its key in the list below, so no two may be alike.
  const avisos = avisosDePaleta(colores, modo)

  // Each style is offered in its own letters.
  useEffect(() => IDS_ESTILOS_SITIO.forEach(cargarFuentesDeEstilo), [])

  // The key carries the field, as in `color-primario`. Quick changes to one colour, such as
  // dragging in the picker or typing a code, are one step back, while a change to another colour
  // is a step of its own. The other colours are copied, as `colores` is replaced whole.
  const ponerColor = (campo: string, color: string) =>
    onCambiar({ ...tema, colores: { ...colores, [campo]: color } }, `color-${campo}`)

  // Choosing a style replaces only `id`; colours, mode and whatever else the theme holds stay. An
  // `id` that is not on offer leaves the group without a chosen option.
  return (
    <div className="grid gap-6">
      <Rotulado nombre={rotulo}>
        <GrupoOpciones
          etiqueta="Estilo del sitio"
          valor={IDS_ESTILOS_SITIO.find((id) => id === tema.id)}
          onCambio={(id) => onCambiar({ ...tema, id }, 'tema')}
          opciones={IDS_ESTILOS_SITIO.map((id) => ({ valor: id, contenido: <MuestraEstilo id={id} /> }))}
          className="grid grid-cols-2 gap-2"
          claseOpcion="rounded-xl border px-3 py-2.5 hover:bg-accent data-[state=checked]:border-foreground data-[state=checked]:inset-ring data-[state=checked]:inset-ring-foreground"
        />
      </Rotulado>
      {!sinTipografia && <SelectorTipografia tema={tema} onCambiar={onCambiar} />}
      <div className="flex min-h-11 items-center justify-between gap-3 text-sm">
        <span className="flex items-center gap-2 font-medium">
          {/* Named after what it turns on: "Modo claro" would be off while it is light. */}
          <Moon aria-hidden className="size-4" />
          Modo oscuro
        </span>
        <Interruptor
          aria-label="Usar modo oscuro"
          valor={oscuro}
          onCambio={(si) => onCambiar({ ...tema, modo: si ? 'oscuro' : 'claro' }, 'modo')}
        />
      </div>
      <Rotulado nombre="Colores">
        <div className="grid gap-2">
          {COLORES.map(([campo, rotulo]) => {
            // A colour the theme does not have shows as an empty code, which keeps the text field
            // controlled.
            const color = colores[campo] ?? ''
            // Picker and text field edit the same value. The text goes out at every keystroke,
            // finished or not, so the theme can hold a code such as `#1e3`. While `esColorHex`
            // turns the text down, the picker shows black, but black is not written. A missing `#`
            // is put in front: typing `1` into an empty field gives `#1`, and clearing the field
            // leaves `#`. The limit of 7 is the sign and six digits.
            return (
              <div
                key={campo}
                className="grid grid-cols-[auto_6.5rem_minmax(0,1fr)] items-center gap-2 text-sm"
              >
                <SelectorColor
                  etiqueta={`Color ${rotulo}`}
                  valor={esColorHex(color) ? color : '#000000'}
                  onCambio={(elegido) => ponerColor(campo, elegido)}
                />
                <Entrada
                  aria-label={`Código del color ${rotulo}`}
                  value={color}
                  maxLength={7}
                  spellCheck={false}
                  autoComplete="off"
                  className="font-mono"
                  onChange={({ target: { value } }) =>
                    ponerColor(campo, value.startsWith('#') ? value : `#${value}`)
                  }
                />
                <span className="text-muted-foreground">{rotulo}</span>
              </div>
            )
          })}
        </div>
      </Rotulado>
      {avisos.length > 0 && (
        <div role="status" className="rounded-xl bg-warning/14 p-3 text-sm text-warning">
          <ul className="grid gap-1.5">
            {avisos.map((aviso) => (
              <li key={aviso} className="flex gap-2">
                <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
                {aviso}
              </li>
            ))}
          </ul>
          {consejo && <p className="mt-1.5 text-pretty">{consejo}</p>}
        </div>
      )}
    </div>
  )
}

/**
 * A style's name in its heading font and its character in its text font. Until the fonts asked for
 * by the panel's effect arrive, the browser draws both in a fallback.
 */
function MuestraEstilo({ id }: { readonly id: (typeof IDS_ESTILOS_SITIO)[number] }) {
  const estilo = ESTILOS_SITIO[id]
  return (
    <>
      <span
        className="block text-lg leading-tight"
        style={{
          fontFamily: estilo.fuenteTitulos,
          fontWeight: estilo.pesoTitulos,
          letterSpacing: estilo.trackingTitulos,
          textTransform: estilo.mayusculasTitulos ? 'uppercase' : undefined,
        }}
      >
        {estilo.nombre}
      </span>
      <span className="mt-0.5 block text-xs text-muted-foreground" style={{ fontFamily: estilo.fuenteTexto }}>
        {estilo.caracter}
      </span>
    </>
  )
}
