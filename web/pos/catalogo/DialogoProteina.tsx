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
      <div className="grid gap-2">
        {producto.proteins?.map((proteina) => (
          <Button
            key={proteina.id}
            variant="outline"
            size="lg"
            className="justify-between"
            onClick={() => onElegir(proteina)}
          >
            <span className="truncate">{proteina.name}</span>
            <span className="tabular-nums">{formatearImporte(proteina.price)}</span>
          </Button>
        ))}
      </div>
    </Dialogo>
  )
}
