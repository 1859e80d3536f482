import { Delete } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { Button } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TecladoNumericoProps {
  readonly etiqueta: string
  readonly valor: string
  readonly onCambio: (valor: string) => void
  /** What the Enter key does. With it the keypad takes the focus as soon as it appears. */
  readonly alConfirmar?: () => void
  readonly className?: string
}

const LARGO = 10
const DIGITOS = ['1', '2', '3', '4', '5', '6', '7', '8', '9']

function enfocar(teclado: HTMLDivElement | null) {
  teclado?.focus({ preventScroll: true })
}

/** A code, typed with fingers. While the focus is on one of its keys, one may type as well. */
export function TecladoNumerico({ etiqueta, valor, onCambio, alConfirmar, className }: TecladoNumericoProps) {
  const agregar = (tecla: string) => onCambio((valor + tecla).slice(0, LARGO))
  const borrar = () => onCambio(valor.slice(0, -1))

  function alTeclear(evento: KeyboardEvent) {
    const { key, ctrlKey, metaKey, altKey } = evento
    if (ctrlKey || metaKey || altKey) return
    if (key === 'Enter' && alConfirmar) {
      // Enter would also press the key that was touched last.
      evento.preventDefault()
      alConfirmar()
    } else if (/^\d$/.test(key)) agregar(key)
    else if (key === 'Backspace') borrar()
  }

  const tecla = (texto: string, alPulsar = () => agregar(texto)) => (
    <Button
      key={texto}
      variant="outline"
      onClick={alPulsar}
      className={unirClases('h-14 tabular-nums', texto.length === 1 && 'text-xl font-semibold')}
    >
      {texto}
    </Button>
  )
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would ask for a legend in sight
    <div
      ref={alConfirmar && enfocar}
      tabIndex={-1}
      role="group"
      aria-label={etiqueta}
      onKeyDown={alTeclear}
      className={unirClases('grid touch-manipulation grid-cols-3 gap-2 outline-none', className)}
    >
      {DIGITOS.map((digito) => tecla(digito))}
      {tecla('Limpiar', () => onCambio(''))}
      {tecla('0')}
      <Button
        variant="outline"
        aria-label="Borrar"
        disabled={valor === ''}
        onClick={borrar}
        className="h-14 text-xl"
      >
        <Delete aria-hidden />
      </Button>
    </div>
  )
}
