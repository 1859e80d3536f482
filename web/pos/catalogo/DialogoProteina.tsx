import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { ProductoCatalogo, Proteina } from '@/pos/catalogo/ProductoCatalogo.ts'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface DialogoProteinaProps {
  readonly producto: ProductoCatalogo
  readonly onElegir: (proteina: Proteina) => void
  readonly onCerrar: () => void
}

export function DialogoProteina({ producto, onElegir, onCerrar }: DialogoProteinaProps) {
  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo={producto.name}
      descripcion="Elige la proteína para cobrar el precio correcto."
    >
      <div className="grid grid-cols-1 gap-2">
        {producto.proteins?.map((proteina) => (
          <Button
            key={proteina.id}
            variant="outline"
            size="lg"
            className="h-auto min-h-13 justify-between py-2 text-left whitespace-normal"
            onClick={() => onElegir(proteina)}
          >
            <span className="min-w-0 text-pretty wrap-anywhere">{proteina.name}</span>
            <span className="shrink-0 tabular-nums">{formatearImporte(proteina.price)}</span>
          </Button>
        ))}
      </div>
    </Dialogo>
  )
}
