import { type ReactNode, type Ref, useState } from 'react'
import type { PeriodoDeInteligencia } from '@/reports/inteligencia/periodosDeInteligencia.ts'
import { Seccion } from '@/ui/Seccion.tsx'
import { Selector } from '@/ui/Selector.tsx'

/** Further back nobody counts visits, and the club is asked for no more either. */
const DIAS_MAXIMOS = 90

interface PeriodoDeTarjeta {
  readonly dias: number
  readonly elegir: (dias: number) => void
}

/** The page's period, until a card is given one of its own. Another one for the page is one for all cards again. */
export function usePeriodoDeTarjeta(pagina: PeriodoDeInteligencia): PeriodoDeTarjeta {
  const [suyo, setSuyo] = useState({ pagina, dias: pagina.dias as number })
  const dias = suyo.pagina === pagina ? suyo.dias : pagina.dias
  return { dias: Math.min(dias, DIAS_MAXIMOS), elegir: (elegidos) => setSuyo({ pagina, dias: elegidos }) }
}

interface TarjetaConPeriodoProps {
  readonly titulo: string
  readonly junto?: ReactNode
  readonly periodo: PeriodoDeTarjeta
  /** The shortest first. */
  readonly opciones: readonly number[]
  readonly ref?: Ref<HTMLElement>
  readonly children: ReactNode
}

/** A card that can look at other days than the page around it. */
export function TarjetaConPeriodo({
  titulo,
  junto,
  periodo,
  opciones,
  ref,
  children,
}: TarjetaConPeriodoProps) {
  return (
    <Seccion
      ref={ref}
      titulo={
        <>
          {titulo}
          {junto}
        </>
      }
      accion={
        <Selector
          aria-label={`Periodo de ${titulo}`}
          valor={String(periodo.dias)}
          onCambio={(dias) => periodo.elegir(Number(dias))}
          opciones={opciones.map((dias) => ({
            valor: String(dias),
            etiqueta: dias === 1 ? 'Hoy' : `${dias} días`,
          }))}
          className="w-32 max-[17rem]:w-auto"
        />
      }
    >
      {children}
    </Seccion>
  )
}
