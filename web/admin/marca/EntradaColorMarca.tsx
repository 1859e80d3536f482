/*
 * Wraps the colour input in a labelled field. While `valor` is empty, the help says that a default
 * is used, and `porOmision` tells the input which one.
 */
import { Campo } from '@/ui/Campo.tsx'
import { EntradaColor } from '@/ui/EntradaColor.tsx'

interface EntradaColorMarcaProps {
  readonly etiqueta: string
  readonly valor: string
  readonly porOmision: string
  readonly onCambio: (valor: string) => void
}

export function EntradaColorMarca({ etiqueta, valor, porOmision, onCambio }: EntradaColorMarcaProps) {
  return (
    <Campo etiqueta={etiqueta} ayuda={valor ? undefined : 'Sin color propio: se usa el de Tavrix.'}>
      <EntradaColor
        valor={valor}
        onCambio={onCambio}
        porOmision={porOmision}
        etiqueta={`Color ${etiqueta.toLowerCase()}`}
      />
    </Campo>
  )
}
