import type { ReactNode } from 'react'

interface RequiereInternetProps {
  readonly activo: boolean
  readonly texto?: string
  /** The control, which the caller disables as well. */
  readonly children: ReactNode
}

/** Says why a control cannot be used at the moment: a disabled button tells nothing by itself. */
export function RequiereInternet({ activo, texto = 'Necesita internet', children }: RequiereInternetProps) {
  if (!activo) return children
  return (
    // biome-ignore lint/a11y/useSemanticElements: the name belongs to the wrapper; a fieldset would change the layout.
    <span
      role="group"
      title={texto}
      aria-label={texto}
      className="inline-flex cursor-not-allowed *:pointer-events-none *:grow"
    >
      {children}
    </span>
  )
}
