/*
 * Offers a button that opens into a small form for an optional wish, and passes the wish to
 * `onRegenerar`. `useTarea` supplies the busy flag that blocks cancelling while the work runs.
 */
import { WandSparkles } from 'lucide-react'
import { useState } from 'react'
import { altoDeFilas } from '@/builder/secciones/altoDeFilas.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface RegenerarSeccionProps {
  /** Tells of a failure itself, and is rejected then. */
  readonly onRegenerar: (instrucciones: string) => Promise<unknown>
  /**
   * Applies to the button that opens the form; a form that is already open does not look at it.
   */
  readonly habilitado: boolean
}

/** Has a section written again, with a wish if there is one. */
export function RegenerarSeccion({ onRegenerar, habilitado }: RegenerarSeccionProps) {
  const [abierta, setAbierta] = useState(false)
  // Outlives a cancel, which only hides the form: opened again, it still shows the wish.
  const [texto, setTexto] = useState('')

  const [ocupada, regenerar] = useTarea(async () => {
    try {
      // Spaces alone count as no wish and are sent as an empty string. The two lines below are
      // reached only on success; a rejection skips them, so the form stays open with its text.
      await onRegenerar(texto.trim())
      setAbierta(false)
      setTexto('')
    } catch {
      // The caller has told of it; the wish stays for the next try.
    }
  })

  if (!abierta) {
    return (
      <Button variant="outline" disabled={!habilitado} onClick={() => setAbierta(true)}>
        <WandSparkles aria-hidden />
        Regenerar esta sección
      </Button>
    )
  }
  return (
    <div className="grid gap-3 rounded-xl border p-3">
      <Campo id="regen-instr" etiqueta="¿Qué quieres distinto? (opcional)">
        <AreaTexto
          style={altoDeFilas(2)}
          maxLength={400}
          placeholder="Ej. más corto, menciona que abrimos los domingos"
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
        />
      </Campo>
      <div className="grid grid-cols-2 gap-2">
        <Button variant="outline" disabled={ocupada} onClick={() => setAbierta(false)}>
          Cancelar
        </Button>
        <Button ocupado={ocupada} onClick={regenerar}>
          {ocupada ? 'Regenerando…' : 'Regenerar'}
        </Button>
      </div>
    </div>
  )
}
