import { ChevronDown, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { useMovil } from '@/ui/useMovil.ts'

interface TarjetaDeAjustesProps {
  readonly titulo: string
  readonly texto: ReactNode
  /** What is missing; it is read while the card is closed, too. */
  readonly falta?: ReactNode
  /** What is set, read while the card is closed. */
  readonly valor?: string | undefined
  readonly icono: LucideIcon
  readonly children: ReactNode
}

/** Settings that are made once. A phone shows their titles, so that the areas and all that can be set stand on two screens. */
export function TarjetaDeAjustes({
  titulo,
  texto,
  falta,
  valor,
  icono: Icono,
  children,
}: TarjetaDeAjustesProps) {
  const movil = useMovil()
  return (
    <Tarjeta>
      <details open={!movil} className="group/tarjeta">
        <summary className="-m-5 flex cursor-pointer list-none items-center gap-3 p-5 [&::-webkit-details-marker]:hidden">
          <Icono aria-hidden className="size-5 shrink-0 text-enfasis" />
          <span className="min-w-0 flex-1">
            <h2 className="font-semibold">{titulo}</h2>
            {falta && <span className="text-sm text-warning">{falta}</span>}
          </span>
          {valor && <span className="text-sm text-muted-foreground group-open/tarjeta:hidden">{valor}</span>}
          <ChevronDown
            aria-hidden
            className="size-4 shrink-0 text-muted-foreground transition-transform group-open/tarjeta:rotate-180"
          />
        </summary>
        <div className="grid grid-cols-[minmax(0,1fr)] gap-5 pt-5">
          <p className="-mt-4 text-sm text-pretty text-muted-foreground md:pl-8">{texto}</p>
          {children}
        </div>
      </details>
    </Tarjeta>
  )
}
