import type { ReactNode } from 'react'
import { FirmaPlataforma } from '@/core/empresa/FirmaPlataforma.tsx'

/** A page that says one thing, where no restaurant's page can be shown. */
export function MarcoMensaje({ children }: { readonly children: ReactNode }) {
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-10 bg-background px-6 py-12 text-foreground">
      <div className="w-full max-w-sm">{children}</div>
      <FirmaPlataforma white={false} prefix="Con la tecnología de" className="text-muted-foreground" />
    </main>
  )
}
