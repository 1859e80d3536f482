import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { LugarDePendientes } from '@/ui/LugarDePendientes.tsx'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'

interface PantallaRepartidorProps {
  readonly titulo: string
  readonly detalle?: string | undefined
  readonly acciones: ReactNode
  /** Leads back to the list. */
  readonly onVolver?: () => void
  readonly children: ReactNode
}

/** The driver's page: nothing but the deliveries. */
export function PantallaRepartidor({
  titulo,
  detalle,
  acciones,
  onVolver,
  children,
}: PantallaRepartidorProps) {
  return (
    <div data-avisa-sin-red className="flex min-h-dvh flex-col">
      <header className="sticky top-0 z-30 border-b bg-card pt-[env(safe-area-inset-top)]">
        <div className="mx-auto flex min-h-16 w-full max-w-2xl items-center gap-2 px-4 py-2">
          {onVolver && (
            <BotonIcono icono={ArrowLeft} etiqueta="Volver" onClick={onVolver} className="-ml-2" />
          )}
          <div className="min-w-0 flex-1">
            <h1 className="line-clamp-2 text-lg/tight font-semibold text-balance max-sm:text-base/tight">
              {titulo}
            </h1>
            {detalle && <p className="truncate text-sm text-muted-foreground tabular-nums">{detalle}</p>}
          </div>
          <LugarDePendientes />
          {acciones}
        </div>
      </header>
      {/* An open delivery ends with its button, which has an edge of its own. */}
      <main
        // The signal comes and goes all the way, and with it what is said above the deliveries.
        ref={reposarLoMovido}
        className="mx-auto flex w-full max-w-2xl flex-1 flex-col gap-4 px-4 pt-4 not-has-[>.sticky]:pb-[max(1.5rem,env(safe-area-inset-bottom))]"
      >
        {children}
      </main>
    </div>
  )
}
