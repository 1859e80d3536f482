/*
 * Draws a record of figures as a definition list in the order of its keys; each name precedes its
 * value in the markup, and flex-col-reverse shows it underneath.
 */
import type { ReactNode } from 'react'

/** A few figures side by side, each over its name. */
export function CifrasCliente({ cifras }: { readonly cifras: Readonly<Record<string, ReactNode>> }) {
  return (
    <dl className="flex divide-x rounded-lg bg-muted/60 py-3 text-center">
      {Object.entries(cifras).map(([nombre, valor]) => (
        <div key={nombre} className="flex flex-1 flex-col-reverse justify-end px-2">
          <dt className="text-xs text-muted-foreground">{nombre}</dt>
          <dd className="text-lg font-semibold tabular-nums">{valor}</dd>
        </div>
      ))}
    </dl>
  )
}
