/*
 * Draws one preparation area as a card: name, PIN, number of products, whether it is active, and
 * its printer. It keeps no state and writes nothing itself; each button and the switch call back
 * to the parent, which has to pass a changed area for the card to look different.
 */
import { CookingPot, KeyRound, MonitorPlay, Pencil, Printer, Trash2 } from 'lucide-react'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { AreaCocina } from '@/kitchen/areas/AreaCocina.ts'
import { describirImpresoraArea } from '@/printing/comandera/impresoraConfig.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaAreaProps {
  readonly area: AreaCocina
  /**
   * Shown next to the PIN, in words, as how many products name this area.
   */
  readonly productos: number
  /** The branch prints kitchen tickets. */
  readonly conComandera: boolean
  readonly onVer: () => void
  readonly onEditar: () => void
  readonly onEliminar: () => void
  /**
   * Gets no use of the new value here: the parent works out the opposite of area.is_active. Until
   * it passes the changed area, the switch keeps showing the old value.
   */
  readonly onAlternar: () => void
  /**
   * Opened from the printer line, which can be pressed even when the branch does not print
   * tickets, so a printer can be set up beforehand.
   */
  readonly onImpresora: () => void
}

/**
 * An inactive area is only toned down in colour. All its actions stay available, since the switch
 * is also the way to turn it on again.
 */
export function TarjetaArea({
  area,
  productos,
  conComandera,
  onVer,
  onEditar,
  onEliminar,
  onAlternar,
  onImpresora,
}: TarjetaAreaProps) {
  // The PIN is an empty string when it could not be read; the card then shows the label with
  // nothing after it.
  const { name, pin_code, is_active } = area
  return (
    <Tarjeta className={unirClases('grid gap-3 px-4 pt-4 pb-1', !is_active && 'bg-muted/40')}>
      <div className="flex flex-wrap items-center gap-2.5">
        <span
          className={unirClases(
            'grid size-10 shrink-0 place-items-center rounded-xl',
            is_active ? 'bg-primary/10 text-enfasis' : 'bg-muted text-muted-foreground',
          )}
        >
          <CookingPot aria-hidden className="size-5.5" />
        </span>
        <div className={unirClases('min-w-0 flex-1 basis-24', !is_active && 'text-muted-foreground')}>
          <h2 className="text-lg/tight font-semibold break-words">{name}</h2>
          <p className="mt-1 flex flex-wrap items-center gap-x-2 text-sm text-muted-foreground tabular-nums">
            <span className="flex items-center gap-1.5">
              <KeyRound aria-hidden className="size-3.5" />
              PIN: {pin_code}
            </span>
            <span className="text-xs">{cuantos(productos, 'producto')}</span>
          </p>
        </div>
        <span className="flex items-center gap-2">
          <ChipEstado tono={is_active ? 'exito' : 'neutro'}>{is_active ? 'Activa' : 'Inactiva'}</ChipEstado>
          <Interruptor valor={is_active} onCambio={onAlternar} aria-label={`${name} activa`} />
        </span>
      </div>
      <div className="flex flex-wrap items-center justify-between border-t pt-1">
        <button
          type="button"
          onClick={onImpresora}
          className="flex min-h-11 min-w-0 flex-1 basis-40 items-center gap-2 text-left text-sm"
        >
          <Printer aria-hidden className="size-4 shrink-0 text-enfasis" />
          <span className="min-w-0">
            <span className="block font-medium text-enfasis">Impresora de esta área</span>
            <span
              className={unirClases('block text-xs break-words', !conComandera && 'text-muted-foreground')}
            >
              {describirImpresoraArea(area)}
            </span>
          </span>
        </button>
        <div className="-mr-2.5 ml-auto flex">
          <BotonIcono icono={MonitorPlay} etiqueta="Ver cocina" onClick={onVer} />
          <BotonIcono icono={Pencil} etiqueta={`Editar ${name}`} onClick={onEditar} />
          <BotonIcono icono={Trash2} etiqueta={`Eliminar ${name}`} onClick={onEliminar} />
        </div>
      </div>
    </Tarjeta>
  )
}
