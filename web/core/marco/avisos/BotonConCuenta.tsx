import type { LucideIcon } from 'lucide-react'
import { Button, type ButtonProps } from '@/ui/Button.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface BotonConCuentaProps extends Omit<ButtonProps, 'children'> {
  readonly icono: LucideIcon
  /** Says what is counted; the figure itself is read after it. */
  readonly nombre: string
  readonly cuenta: number
  readonly urgente: boolean
}

/** A pictogram of the header with the number of things that wait behind it. */
export function BotonConCuenta({ icono: Icono, nombre, cuenta, urgente, ...resto }: BotonConCuentaProps) {
  return (
    <Button variant="ghost" size="icon" className="relative" {...resto}>
      <Icono aria-hidden />
      <span className="sr-only">{nombre}</span>
      {cuenta > 0 && (
        <span
          className={unirClases(
            `absolute top-0.5 right-0 grid h-4 min-w-4 place-items-center rounded-full px-1 text-[0.625rem]
             leading-none font-semibold tabular-nums ring-2 ring-card`,
            urgente ? 'bg-destructive text-destructive-foreground' : 'bg-muted-foreground text-background',
          )}
        >
          {cuenta > 99 ? '99+' : cuenta}
        </span>
      )}
    </Button>
  )
}
