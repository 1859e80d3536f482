/*
 * Offers the two paper widths; the selector works with text, so the width goes in as a string and
 * comes back as a number, where anything but '58' counts as 80.
 */
import type { AnchoPapel } from '@/printing/DisenoTicket.ts'
import { Campo } from '@/ui/Campo.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface SelectorPapelProps {
  readonly id: string
  readonly ancho: AnchoPapel
  readonly onCambio: (ancho: AnchoPapel) => void
}

export function SelectorPapel({ id, ancho, onCambio }: SelectorPapelProps) {
  return (
    <Campo id={id} etiqueta="Papel">
      <Selector
        valor={`${ancho}`}
        onCambio={(elegido) => onCambio(elegido === '58' ? 58 : 80)}
        opciones={[
          { valor: '80', etiqueta: '80 mm' },
          { valor: '58', etiqueta: '58 mm' },
        ]}
      />
    </Campo>
  )
}
