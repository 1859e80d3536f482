/*
 * Covers its nearest positioned ancestor with a layer that says the drawer is closed, and passes
 * the click on its button to the caller. It keeps no state and checks no session, so the caller
 * decides when it is mounted and when it goes away.
 */
import { LockKeyhole } from 'lucide-react'
import { Button } from '@/ui/Button.tsx'

/** Nothing is sold into a closed drawer. */
export function CajaCerrada({ onAbrir }: { readonly onAbrir: () => void }) {
  return (
    <div className="absolute inset-0 z-20 grid place-items-center bg-background/85 p-6 backdrop-blur-sm">
      <div className="grid max-w-sm justify-items-center gap-4 rounded-2xl border bg-card p-8 text-center shadow-xl">
        <span className="grid size-14 place-items-center rounded-2xl bg-muted">
          <LockKeyhole aria-hidden className="size-7 text-muted-foreground" />
        </span>
        <h2 className="font-display text-xl font-semibold">Caja Cerrada</h2>
        <p className="text-pretty text-muted-foreground">
          Debes abrir la caja antes de poder realizar operaciones de venta.
        </p>
        <Button size="lg" variant="brand" onClick={onAbrir}>
          Abrir Caja
        </Button>
      </div>
    </div>
  )
}
