import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaDatoProps {
  readonly titulo: string
  readonly valor: string
  readonly nota?: string
}

export function TarjetaDato({ titulo, valor, nota }: TarjetaDatoProps) {
  return (
    <Tarjeta className="grid content-start gap-1 max-sm:p-4">
      <h2 className="font-sans text-sm font-normal tracking-normal text-muted-foreground">{titulo}</h2>
      {/* Amounts in several currencies stand below each other, and none of them is cut in two. */}
      <p
        className={unirClases(
          'font-display font-semibold wrap-break-word tabular-nums',
          valor.length > 14 ? 'text-lg' : 'text-xl sm:text-2xl',
        )}
      >
        {valor}
      </p>
      {nota && <p className="text-sm text-muted-foreground">{nota}</p>}
    </Tarjeta>
  )
}
