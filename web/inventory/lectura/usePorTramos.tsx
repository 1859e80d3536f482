import { useState } from 'react'
import { Button } from '@/ui/Button.tsx'

const TRAMO = 200

/** A list that grows for years, drawn a part at a time: a tablet would stand still under all of it. */
export function usePorTramos<Cosa>(lista: readonly Cosa[]) {
  const [tramos, setTramos] = useState(1)
  const faltan = lista.length - tramos * TRAMO
  return {
    visibles: lista.slice(0, tramos * TRAMO),
    verMas: faltan > 0 && (
      <Button variant="outline" onClick={() => setTramos(tramos + 1)} className="justify-self-center">
        Ver {Math.min(faltan, TRAMO)} más de {faltan}
      </Button>
    ),
  }
}
