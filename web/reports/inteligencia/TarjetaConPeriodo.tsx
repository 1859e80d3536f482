import type { ReactNode } from 'react'
import { Segmentos } from '@/ui/Segmentos.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface TarjetaConPeriodoProps<Valor extends string> {
  readonly titulo: string
  readonly junto?: ReactNode
  readonly periodos: readonly { readonly valor: Valor; readonly etiqueta: string }[]
  readonly valor: Valor
  readonly onCambio: (valor: Valor) => void
  readonly children: ReactNode
}

/** A card about a period of its own. */
export function TarjetaConPeriodo<Valor extends string>({
  titulo,
  junto,
  periodos,
  valor,
  onCambio,
  children,
}: TarjetaConPeriodoProps<Valor>) {
  return (
    <Tarjeta className="grid grid-cols-[minmax(0,1fr)] content-start gap-5">
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-3">
        <h2 className="flex items-center gap-2 font-semibold">
          {titulo}
          {junto}
        </h2>
        <Segmentos
          aria-label="Periodo"
          valor={valor}
          onCambio={onCambio}
          opciones={periodos}
          className="w-full sm:w-72"
        />
      </div>
      {children}
    </Tarjeta>
  )
}
