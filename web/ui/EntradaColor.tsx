import { Entrada } from '@/ui/Entrada.tsx'
import { SelectorColor } from '@/ui/SelectorColor.tsx'

interface EntradaColorProps {
  /** The colour as typed; empty for none. */
  readonly valor: string
  readonly onCambio: (valor: string) => void
  /** What shows as long as no colour is typed. */
  readonly porOmision: string
  /** The name of the palette's button: "Color principal". */
  readonly etiqueta: string
}

/** `#rgb` or `#rrggbb`. */
export const esColor = (texto: string): boolean => /^#(?:[0-9a-f]{3}|[0-9a-f]{6})$/i.test(texto)

/** A colour, picked or written down as the designer gave it. */
export function EntradaColor({ valor, onCambio, porOmision, etiqueta }: EntradaColorProps) {
  return (
    <div className="flex gap-2">
      <SelectorColor
        // The palette knows only the long form.
        valor={esColor(valor) && valor.length === 7 ? valor : porOmision}
        onCambio={onCambio}
        etiqueta={etiqueta}
      />
      <Entrada
        value={valor}
        onChange={(evento) => onCambio(evento.target.value.trim())}
        maxLength={7}
        placeholder={porOmision}
        autoComplete="off"
        spellCheck={false}
        {...(valor && !esColor(valor) && { 'aria-invalid': true })}
        className="font-mono"
      />
    </div>
  )
}
