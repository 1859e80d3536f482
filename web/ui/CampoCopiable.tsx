/*
 * Shows a value that can be selected or copied but not edited. The button waits for `copiarTexto`,
 * whose result decides whether the tick appears, and the effect takes the tick away again.
 */
import { Check, Copy } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Button } from '@/ui/Button.tsx'
import { copiarTexto } from '@/ui/copiarTexto.ts'
import { Entrada } from '@/ui/Entrada.tsx'

const PALOMA_MS = 1_500

interface CampoCopiableProps {
  readonly valor: string
  /** What a message says once the value is copied. */
  readonly aviso?: string
  readonly 'aria-label'?: string
}

/** A link or a key that is pasted elsewhere. */
export function CampoCopiable({ valor, aviso, ...resto }: CampoCopiableProps) {
  const [copiado, setCopiado] = useState(false)
  // Runs when `copiado` flips, so a second copy 1,000 ms after the first does not restart the
  // clock: the tick still goes at 1,500.
  useEffect(() => {
    if (!copiado) return
    const reloj = setTimeout(() => setCopiado(false), PALOMA_MS)
    return () => clearTimeout(reloj)
  }, [copiado])
  return (
    <div className="flex gap-2">
      <Entrada readOnly value={valor} onFocus={(evento) => evento.target.select()} {...resto} />
      <Button variant="outline" onClick={async () => setCopiado(await copiarTexto(valor, aviso))}>
        {copiado ? <Check aria-hidden className="text-success" /> : <Copy aria-hidden />}
        Copiar
      </Button>
    </div>
  )
}
