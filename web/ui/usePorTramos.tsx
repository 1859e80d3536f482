import { useState } from 'react'
import { Button } from '@/ui/Button.tsx'
import { useEnPapel } from '@/ui/useEnPapel.ts'

export const TRAMO = 200

/** A list that grows for years, drawn a part at a time: a tablet would stand still under all of it. */
export function usePorTramos<Cosa>(lista: readonly Cosa[]) {
  const [tramos, setTramos] = useState(1)
  const cuantas = useEnPapel() ? lista.length : tramos * TRAMO
  return {
    visibles: lista.slice(0, cuantas),
    verMas: <VerMas faltan={lista.length - cuantas} onVer={() => setTramos(tramos + 1)} />,
  }
}

export function VerMas({ faltan, onVer }: { readonly faltan: number; readonly onVer: () => void }) {
  if (faltan <= 0) return null
  return (
    <Button variant="outline" onClick={onVer} className="justify-self-center">
      Ver {Math.min(faltan, TRAMO)} más de {faltan}
    </Button>
  )
}
