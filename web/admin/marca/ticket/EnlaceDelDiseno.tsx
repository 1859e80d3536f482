import type { ReactNode } from 'react'
import { Link } from 'react-router'

/** Leads to where something on the ticket is set. */
export function EnlaceDelDiseno({ a, children }: { readonly a: string; readonly children: ReactNode }) {
  return (
    <Link to={a} className="font-medium text-enfasis underline underline-offset-4">
      {children}
    </Link>
  )
}

export const AMarca = () => <EnlaceDelDiseno a="/pos/configuracion?tab=marca">Marca</EnlaceDelDiseno>
