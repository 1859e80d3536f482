import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { faltaElPin } from '@/pos/cobro/cobroAnterior.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { Button } from '@/ui/Button.tsx'

interface PagadoAntesProps {
  readonly cuenta: CuentaAbierta
  readonly pagado: number
  /** Below 0 it goes back to the customer. */
  readonly porPagar: number
  readonly onDevuelto: () => void
}

/** Says that the customer has paid already, and what is left to take or to give back. */
export function PagadoAntes({ cuenta, pagado, porPagar, onDevuelto }: PagadoAntesProps) {
  const motivos = cuenta.cobrosSinRegistrar.map(({ error }) => error ?? 'el servidor lo rechazó')
  return (
    <section className="grid gap-2 rounded-xl border border-warning/50 bg-warning/10 p-5">
      <h3 className="font-semibold">Ya pagó {formatearImporte(pagado)}</h3>
      <p className="text-sm text-pretty">Ese cobro no quedó registrado: {motivos.join('. ')}.</p>
      <p className="text-lg font-bold">
        {faltaElPin(cuenta)
          ? 'No le cobres más: cancela, toca "por resolver" y escribe el PIN correcto.'
          : porPagar > 0
            ? `Cobra solo ${formatearImporte(porPagar)}.`
            : porPagar < 0
              ? `Devuelve ${formatearImporte(-porPagar)}.`
              : 'No cobres nada: solo finaliza la venta.'}
      </p>
      <Button variant="outline" size="sm" className="justify-self-start" onClick={onDevuelto}>
        Ya se le devolvió: cobrar todo
      </Button>
    </section>
  )
}
