import { propinasSugeridas } from '@/core/dinero/propinasSugeridas.ts'
import { Button } from '@/ui/Button.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { escribirImporte } from '@/ui/importe.ts'

interface PropinaProps {
  readonly valor: string
  readonly onCambio: (valor: string) => void
  /** What the tip is a part of. */
  readonly base: number
  /** Whether the account is a table's: only its guests are offered a tip. */
  readonly aMesa: boolean
}

export function Propina({ valor, onCambio, base, aMesa }: PropinaProps) {
  const propinas = propinasSugeridas(base)
  return (
    <section aria-label="Propina" className="grid gap-2">
      <h3 className="font-semibold">
        Propina <span className="font-normal text-muted-foreground">(opcional)</span>
      </h3>
      {aMesa && propinas.length > 0 && (
        <div className="grid auto-cols-fr grid-flow-col gap-2">
          {propinas.map(({ porcentaje, monto }) => {
            const escrita = escribirImporte(monto.toFixed(2))
            return (
              <Button
                key={porcentaje}
                variant={valor === escrita ? 'default' : 'outline'}
                className="px-1"
                onClick={() => onCambio(escrita)}
              >
                {porcentaje}%
              </Button>
            )
          })}
          <Button variant="outline" className="px-1 text-xs" onClick={() => onCambio('')}>
            Sin propina
          </Button>
        </div>
      )}
      <EntradaDinero
        aria-label="Propina"
        placeholder={aMesa ? 'Propina personalizada' : 'Propina (solo si el cliente la da)'}
        valor={valor}
        onCambio={onCambio}
        className="placeholder:text-sm placeholder:font-normal"
      />
    </section>
  )
}
