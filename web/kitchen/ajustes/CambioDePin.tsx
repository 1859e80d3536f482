import { useState } from 'react'
import { type CampoDePin, cambiarPinCocina } from '@/kitchen/ajustes/cambiarPinCocina.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface CambioDePinProps {
  readonly branchId: string
  readonly campo: CampoDePin
  readonly id: string
  readonly etiqueta: string
  readonly ayuda: string
}

/** A PIN goes in and is never shown again. */
export function CambioDePin({ branchId, campo, id, etiqueta, ayuda }: CambioDePinProps) {
  const [pin, setPin] = useState('')

  const [cambiando, cambiar] = useTarea(async () => {
    if (await cambiarPinCocina(branchId, campo, pin)) setPin('')
  })

  return (
    <Campo id={id} etiqueta={etiqueta} ayuda={ayuda}>
      <div className="flex gap-2">
        <Entrada
          type="password"
          inputMode="numeric"
          autoComplete="off"
          maxLength={6}
          placeholder="Nuevo PIN (4 a 6 números)"
          value={pin}
          onChange={(evento) => setPin(evento.target.value.replace(/\D/g, ''))}
        />
        <Button variant="outline" ocupado={cambiando} disabled={!pin} onClick={cambiar}>
          Cambiar
        </Button>
      </div>
    </Campo>
  )
}
