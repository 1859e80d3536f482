/*
 * Edits one numeric rule as text while its owner holds the number. Each change goes up at once as
 * a number, but the typed text is shown until the field loses focus; then the text is written anew
 * from valor.
 */
import { useState } from 'react'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { escribirImporte, leerImporte, limpiarImporte } from '@/ui/importe.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface EntradaReglaProps {
  readonly unidad: '%' | '$' | 'días'
  readonly valor: number
  readonly onCambio: (valor: number) => void
}

/** A number of the club's rules. What is typed stays as it is until the field is left: "3." is on its way to 3.5. */
export function EntradaRegla({ unidad, valor, onCambio }: EntradaReglaProps) {
  // Null means that nobody is typing. An empty string is typed text, so a cleared field stays
  // empty instead of showing its number again.
  const [escrito, setEscrito] = useState<string | null>(null)
  const texto = escrito ?? escribirImporte(valor)
  const escribir = (nuevo: string) => {
    setEscrito(nuevo)
    onCambio(leerImporte(nuevo))
  }
  const alSalir = () => setEscrito(null)
  // Amounts of money have a field of their own, with the same handling of typed text and of
  // leaving.
  if (unidad === '$') return <EntradaDinero valor={texto} onCambio={escribir} onBlur={alSalir} />
  return (
    <div className="relative">
      <Entrada
        inputMode="decimal"
        autoComplete="off"
        value={texto}
        onFocus={({ target }) => target.select()}
        onChange={({ target }) => escribir(limpiarImporte(target.value))}
        onBlur={alSalir}
        className={unirClases(
          'text-right text-lg font-semibold tabular-nums sm:text-lg',
          unidad === '%' ? 'pr-8' : 'pr-13',
        )}
      />
      <span
        aria-hidden
        className="pointer-events-none absolute inset-y-0 right-3 flex items-center text-sm text-muted-foreground"
      >
        {unidad}
      </span>
    </div>
  )
}
