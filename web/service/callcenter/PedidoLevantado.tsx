import { Check } from 'lucide-react'
import { Button } from '@/ui/Button.tsx'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

/** What the backend said of an order that it took. */
export interface Levantado {
  readonly numero: string | null
  readonly sucursal: string
  /** Nothing there prints the kitchen's tickets at the moment. */
  readonly sinComandera: boolean
}

interface PedidoLevantadoProps {
  readonly levantado: Levantado
  readonly onOtro: () => void
}

export function PedidoLevantado({
  levantado: { numero, sucursal, sinComandera },
  onOtro,
}: PedidoLevantadoProps) {
  // Whoever pressed Enter once more while the order was being sent would close this and never see that it arrived.
  const recienLlegado = useRecienLlegado(1_000)
  return (
    <section
      aria-live="polite"
      className="mx-auto grid max-w-md justify-items-center gap-5 py-12 text-center"
    >
      <span className="grid size-20 place-items-center rounded-full bg-success text-success-foreground">
        <Check aria-hidden className="size-11" strokeWidth={3} />
      </span>
      <div className="grid gap-2">
        <h2 className="text-2xl font-semibold">¡Pedido levantado!</h2>
        <p className="text-balance text-muted-foreground">
          {numero && `Pedido #${numero}. `}
          Enviado a <b className="text-foreground">{sucursal}</b> para preparación.
        </p>
        {sinComandera && (
          <p className="mt-3 rounded-xl border border-warning/50 bg-warning/10 px-4 py-3 font-semibold text-pretty">
            Su comandera no está conectada: llama a la sucursal, o nadie verá el pedido en cocina.
          </p>
        )}
      </div>
      <Button size="lg" autoFocus aria-disabled={recienLlegado} onClick={() => recienLlegado || onOtro()}>
        Levantar otro pedido
      </Button>
    </section>
  )
}
