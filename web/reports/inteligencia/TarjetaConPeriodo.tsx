import type { ReactNode } from 'react'
import { Seccion } from '@/ui/Seccion.tsx'
import { Segmentos } from '@/ui/Segmentos.tsx'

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
    <Seccion
      titulo={
        <>
          {titulo}
          {junto}
        </>
      }
      accion={
        <Segmentos
          aria-label="Periodo"
          valor={valor}
          onCambio={onCambio}
          opciones={periodos}
          className="w-72"
        />
      }
    >
      {children}
    </Seccion>
  )
}
