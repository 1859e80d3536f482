import { CookingPot, KeyRound, MonitorPlay, Pencil, Printer, Trash2 } from 'lucide-react'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { AreaCocina } from '@/kitchen/areas/AreaCocina.ts'
import { describirImpresoraArea } from '@/printing/comandera/impresoraConfig.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaAreaProps {
  readonly area: AreaCocina
  readonly productos: number
  /** The branch prints kitchen tickets. */
  readonly conComandera: boolean
  readonly onVer: () => void
  readonly onEditar: () => void
  readonly onEliminar: () => void
  readonly onAlternar: () => void
  readonly onImpresora: () => void
}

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
  const { name, pin_code, is_active } = area
  return (
    <Tarjeta className={unirClases('flex flex-col gap-3 pb-1', !is_active && 'bg-muted/40')}>
      <div className="flex flex-wrap items-start gap-3">
        <span
          className={unirClases(
            'grid size-11 shrink-0 place-items-center rounded-xl',
            is_active ? 'bg-primary/10 text-enfasis' : 'bg-muted text-muted-foreground',
          )}
        >
          <CookingPot aria-hidden className="size-5.5" />
        </span>
        <div className={unirClases('min-w-0 flex-1 basis-24', !is_active && 'text-muted-foreground')}>
          <h2 className="text-lg/tight font-semibold break-words">{name}</h2>
          <p className="mt-1 flex items-center gap-1.5 text-sm text-muted-foreground tabular-nums">
            <KeyRound aria-hidden className="size-3.5" />
            PIN: {pin_code}
          </p>
        </div>
        <div className="-mt-1.5 -mr-2.5 ml-auto flex">
          <BotonIcono icono={MonitorPlay} etiqueta="Ver cocina" onClick={onVer} />
          <BotonIcono icono={Pencil} etiqueta={`Editar ${name}`} onClick={onEditar} />
          <BotonIcono icono={Trash2} etiqueta={`Eliminar ${name}`} onClick={onEliminar} />
        </div>
      </div>
      <div className="flex flex-wrap items-center gap-3 text-sm">
        <ChipEstado tono={is_active ? 'exito' : 'neutro'}>{is_active ? 'Activa' : 'Inactiva'}</ChipEstado>
        <span className="text-muted-foreground tabular-nums">{cuantos(productos, 'producto')}</span>
        <Interruptor
          valor={is_active}
          onCambio={onAlternar}
          aria-label={`${name} activa`}
          className="ml-auto"
        />
      </div>
      <div className="mt-auto flex items-center justify-between gap-3 border-t">
        <Button variant="link" onClick={onImpresora} className="h-11 shrink-0 px-0">
          <Printer aria-hidden />
          Impresora de esta área
        </Button>
        <span
          className={unirClases(
            'min-w-0 text-right text-xs text-pretty break-words',
            !conComandera && 'text-muted-foreground',
          )}
        >
          {describirImpresoraArea(area)}
        </span>
      </div>
    </Tarjeta>
  )
}
