import { type ReactNode, useLayoutEffect } from 'react'
import { FirmaPlataforma } from '@/core/empresa/FirmaPlataforma.tsx'
import { quitarPrimeraVista } from '@/core/sitio/quitarPrimeraVista.ts'

/** A page that says one thing, where no restaurant's page can be shown. */
export function MarcoMensaje({ children }: { readonly children: ReactNode }) {
  // The home that the server has drawn would hide it.
  useLayoutEffect(quitarPrimeraVista, [])
  return (
    <main className="grid min-h-dvh place-items-center bg-background px-6 py-12 text-foreground">
      <div className="grid w-full max-w-sm gap-10">
        <div>{children}</div>
        <FirmaPlataforma white={false} prefix="Con la tecnología de" className="text-muted-foreground" />
      </div>
    </main>
  )
}
