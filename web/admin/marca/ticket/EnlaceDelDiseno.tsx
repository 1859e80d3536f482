import type { ReactNode } from 'react'
import { Link, useNavigate } from 'react-router'
import { puedePerderse } from '@/ui/usePreguntarAlSalir.ts'

/** Leads to where something on the ticket is set. The design stays unless the person gives its changes up. */
export function EnlaceDelDiseno({ a, children }: { readonly a: string; readonly children: ReactNode }) {
  const navegar = useNavigate()
  return (
    <Link
      to={a}
      className="font-medium text-enfasis underline underline-offset-4"
      onClick={async (evento) => {
        // A new tab takes nothing away.
        if (evento.ctrlKey || evento.metaKey || evento.shiftKey) return
        evento.preventDefault()
        if (await puedePerderse()) void navegar(a)
      }}
    >
      {children}
    </Link>
  )
}

export const AMarca = () => <EnlaceDelDiseno a="/pos/configuracion?tab=marca">Marca</EnlaceDelDiseno>
