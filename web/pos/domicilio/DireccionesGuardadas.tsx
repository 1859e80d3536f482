/*
 * Lists a customer's saved addresses as buttons, or an empty state that offers to add one. It
 * keeps no state and reads nothing: the caller supplies the rows, a press hands the whole row back
 * through `onElegir`, and both buttons for adding end in `onNueva`.
 */
import { MapPin, Plus } from 'lucide-react'
import { soloCalles } from '@/core/texto/soloCalles.ts'
import type { Direccion } from '@/pos/domicilio/clientesGuardados.ts'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface DireccionesGuardadasProps {
  /**
   * Shown in the order given. Nothing here sorts them, so the usual address stands first only if
   * the caller has put it there; `is_default` merely adds the badge.
   */
  readonly direcciones: readonly Direccion[]
  readonly onElegir: (direccion: Direccion) => void
  readonly onNueva: () => void
}

export function DireccionesGuardadas({ direcciones, onElegir, onNueva }: DireccionesGuardadasProps) {
  // `soloCalles` changes only what is displayed: `onElegir` still receives the row with
  // `cross_streets` as stored.
  return (
    <section className="grid gap-2">
      <div className="flex items-center justify-between gap-3">
        <h3 className="font-semibold">Direcciones guardadas</h3>
        <Button variant="outline" onClick={onNueva}>
          <Plus aria-hidden />
          Nueva
        </Button>
      </div>
      {direcciones.length === 0 ? (
        <EstadoVacio icono={MapPin} titulo="No hay direcciones guardadas">
          <Button onClick={onNueva}>Agregar dirección</Button>
        </EstadoVacio>
      ) : (
        <ul className="grid gap-2">
          {direcciones.map((direccion) => (
            <li key={direccion.id}>
              <button
                type="button"
                onClick={() => onElegir(direccion)}
                className="grid min-h-16 w-full content-center gap-1 rounded-xl border bg-card px-4 py-3 text-left hover:bg-accent"
              >
                <span className="flex items-start justify-between gap-3 font-medium">
                  {direccion.address}
                  {direccion.is_default && <Insignia>Principal</Insignia>}
                </span>
                {direccion.cross_streets && (
                  <span className="text-sm text-muted-foreground">
                    Entre calles: {soloCalles(direccion.cross_streets)}
                  </span>
                )}
              </button>
            </li>
          ))}
        </ul>
      )}
    </section>
  )
}
