/*
 * Sends a test print to the printer described in the form and shows how it went. The destination
 * is worked out again on each render, so the button is enabled as soon as the fields are valid,
 * without saving first. The parent does the printing through onProbar.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import type { FormaImpresora } from '@/printing/FormaImpresora.ts'
import type { ResultadoImpresion } from '@/printing/imprimirComanda.ts'
import { destinoDeEditor } from '@/printing/selector/validarImpresora.ts'
import { Button } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'

export type Probar = (destino: string, anchoMm: FormaImpresora['anchoMm']) => Promise<ResultadoImpresion>

/** Tries the printer as it stands in the form, saved or not. */
export function PruebaImpresora({ valor, onProbar }: { valor: FormaImpresora; onProbar: Probar }) {
  const [resultado, setResultado] = useState<ResultadoImpresion | null>(null)
  const destino = destinoDeEditor(valor)

  const [probando, probar] = useTarea(async () => {
    // Without a valid destination there is nowhere to print; this also narrows the type for the
    // call below.
    if (!destino) return
    // The old result goes first, so that it is not taken for the outcome of the test now running.
    setResultado(null)
    setResultado(await onProbar(destino, valor.anchoMm))
  })

  return (
    <div className="grid justify-items-start gap-2">
      <Button variant="outline" ocupado={probando} disabled={!destino} onClick={probar}>
        {!probando && <Printer aria-hidden />}
        Imprimir prueba
      </Button>
      {resultado && (
        <p
          role="status"
          className={unirClases('text-sm', resultado.ok ? 'text-success' : 'text-destructive')}
        >
          {resultado.ok
            ? 'Prueba enviada. Revisa que haya salido completa y del ancho correcto.'
            : resultado.error || 'No se pudo imprimir'}
        </p>
      )}
    </div>
  )
}
