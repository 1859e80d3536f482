import { useState } from 'react'
import type { ProductoCatalogo } from '@/pos/catalogo/ProductoCatalogo.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface DialogoProductoPromocionProps {
  readonly producto: ProductoCatalogo
  readonly onAgregar: (nota: string) => void
  readonly onCerrar: () => void
}

/** How the chosen product is to be made: its protein, and what the kitchen should know. */
export function DialogoProductoPromocion({ producto, onAgregar, onCerrar }: DialogoProductoPromocionProps) {
  const proteinas = producto.proteins ?? []
  const [elegida, setElegida] = useState(proteinas.length === 1 ? proteinas[0] : undefined)
  const [nota, setNota] = useState('')
  const falta = proteinas.length > 0 && !elegida

  return (
    <DialogoFormulario
      titulo={producto.name}
      accion={falta ? 'Elige proteína' : 'Agregar'}
      disabled={falta}
      onEnviar={() => onAgregar([elegida?.name, nota.trim()].filter(Boolean).join(' · '))}
      onCerrar={onCerrar}
    >
      {proteinas.length > 0 && (
        <fieldset className="grid gap-2">
          <legend className="mb-2 text-sm font-medium">
            Proteína <span className="text-destructive">*</span>
          </legend>
          {proteinas.map((proteina) => (
            <Button
              key={proteina.id}
              variant={proteina === elegida ? 'default' : 'outline'}
              aria-pressed={proteina === elegida}
              onClick={() => setElegida(proteina)}
            >
              {proteina.name}
            </Button>
          ))}
        </fieldset>
      )}
      <Campo etiqueta="Nota" ayuda="Opcional: agrega especificaciones para cocina.">
        <AreaTexto
          autoFocus
          value={nota}
          onChange={(evento) => setNota(evento.target.value)}
          placeholder="Ej: Sin pepino, extra masago, término medio..."
        />
      </Campo>
    </DialogoFormulario>
  )
}
