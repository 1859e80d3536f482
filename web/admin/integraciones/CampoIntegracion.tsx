/*
 * Draws one setting of an outside service: a switch for a yes or no, a text field for the rest. It
 * keeps no state; the value comes from above and each change goes back through onCambio.
 */
import type { Valor } from '@/admin/integraciones/Integracion.ts'
import type { CampoDeProveedor } from '@/admin/integraciones/proveedoresIntegracion.ts'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'

interface CampoIntegracionProps {
  readonly campo: CampoDeProveedor
  readonly valor: Valor
  readonly onCambio: (valor: Valor) => void
}

/** The backend takes no longer text. */
const LARGO_MAXIMO = 500

export function CampoIntegracion({ campo, valor, onCambio }: CampoIntegracionProps) {
  const { etiqueta, tipo, ejemplo, ayuda } = campo
  // A setting that was never saved arrives as '', not false; comparing with true shows it as off.
  if (tipo === 'bool') {
    return (
      // biome-ignore lint/a11y/noLabelWithoutControl: the switch inside is a button, which a label may name.
      <label className="flex min-h-11 items-center justify-between gap-4 text-sm font-medium">
        {etiqueta}
        <Interruptor valor={valor === true} onCambio={onCambio} />
      </label>
    )
  }
  // An 'id' stays text with a numeric keyboard: as a number, 007 would lose its zeros.
  return (
    <Campo etiqueta={etiqueta} ayuda={ayuda}>
      <Entrada
        type={tipo === 'id' ? 'text' : tipo}
        inputMode={tipo === 'id' ? 'numeric' : undefined}
        spellCheck={false}
        autoComplete="off"
        maxLength={LARGO_MAXIMO}
        placeholder={ejemplo}
        value={String(valor)}
        onChange={({ target }) => onCambio(target.value)}
      />
    </Campo>
  )
}
