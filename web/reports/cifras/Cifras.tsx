import type { ReactNode } from 'react'
import { formatearNumero } from '@/core/cantidades/formatearNumero.ts'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { unirClases } from '@/ui/unirClases.ts'

export type TonoDeCifra = 'exito' | 'alerta' | 'peligro' | 'info'

interface Cifra {
  readonly etiqueta: string
  /** An amount or the like already written; a plain number gets its thousands here. Undefined while it is being read. */
  readonly valor: ReactNode
  readonly nota?: ReactNode
  readonly tono?: TonoDeCifra
}

export const tonosDeCifra: Readonly<Record<TonoDeCifra, string>> = {
  exito: 'text-success',
  alerta: 'text-warning',
  peligro: 'text-destructive',
  info: 'text-info',
}

/** What a report comes to, read before anything else: two figures a row on a phone. */
export function Cifras({ cifras }: { readonly cifras: readonly Cifra[] }) {
  return (
    <dl className="grid grid-cols-2 gap-px overflow-hidden rounded-xl border bg-border lg:auto-cols-fr lg:grid-flow-col lg:grid-cols-none">
      {cifras.map(({ etiqueta, valor, nota, tono }) => (
        <div
          key={etiqueta}
          className="grid content-start gap-1 bg-card p-4 last:odd:col-span-2 max-[17rem]:col-span-2 lg:last:odd:col-span-1"
        >
          <dt className="text-sm text-muted-foreground">{etiqueta}</dt>
          <dd
            className={unirClases(
              'font-display text-xl font-semibold tabular-nums sm:text-2xl',
              tono && tonosDeCifra[tono],
            )}
          >
            {(typeof valor === 'number' ? formatearNumero(valor) : valor) ?? (
              <Esqueleto className="my-1 h-6 w-24" />
            )}
          </dd>
          {nota && <dd className="text-xs text-pretty text-muted-foreground">{nota}</dd>}
        </div>
      ))}
    </dl>
  )
}
