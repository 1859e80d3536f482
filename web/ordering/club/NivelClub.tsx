/*
 * Shows where a member stands on the way to Oro and what his birthday brings. At Oro he reads what
 * keeps the level; otherwise he sees a bar filled by his purchases and the amount still missing.
 * The birthday part appears only where the club multiplies cashback for it: a saved date is
 * displayed, and without one a small form asks for it.
 */
import { Cake } from 'lucide-react'
import { useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { CampoCumple } from '@/ordering/club/CampoCumple.tsx'
import type { ClubTarjetaProps } from '@/ordering/club/ClubTarjeta.tsx'
import { enPesos } from '@/ordering/club/enPesos.ts'
import { vecesCashback } from '@/ordering/club/textosDelClub.ts'
import { useCambioDeCliente } from '@/ordering/cuenta/useCambioDeCliente.ts'
import type { FichaDelClub } from '@/site/cliente/Cliente.ts'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { Button } from '@/ui/Button.tsx'

/** How much of what the Oro level asks for the member has bought, in per cent. */
export function avanceAOro({
  umbral_oro,
  gasto_ventana,
}: Pick<FichaDelClub, 'umbral_oro' | 'gasto_ventana'>): number {
  // A missing or zero threshold gives 0 instead of a division by it, and missing purchases count
  // as 0. For a threshold of 5000, purchases of 1250 give 25, while 6000 would give 120 and are
  // held at 100.
  return umbral_oro ? Math.min(100, Math.round(((gasto_ventana ?? 0) / umbral_oro) * 100)) : 0
}

/** The member's level, and his birthday, which counts once a year. */
export function NivelClub({ club, onCambio }: ClubTarjetaProps) {
  // Any level other than 'oro' gets the progress view. The missing amount is shown as the club
  // data states it; only the bar's percentage is worked out here.
  return (
    <section className="sitio-tarjeta grid gap-5 p-5 sm:p-6">
      {club.nivel === 'oro' ? (
        <div>
          <h2 className="sitio-h text-xl">Eres Oro.</h2>
          <p className="sitio-texto mt-1 text-pretty">
            Mantente comprando {enPesos(club.umbral_oro)} cada {club.ventana_oro_dias} días para conservarlo.
          </p>
        </div>
      ) : (
        <div className="grid gap-3">
          <div className="flex flex-wrap items-baseline justify-between gap-x-4">
            <h2 className="sitio-h text-xl">Camino a Oro</h2>
            <p className="font-medium tabular-nums">te faltan {enPesos(club.falta_oro)}</p>
          </div>
          <BarraAvance valor={avanceAOro(club)} color="#c9973f" aria-label="Camino a Oro" className="h-3" />
          <p className="sitio-texto text-sm text-pretty">
            Compra {enPesos(club.umbral_oro)} en {club.ventana_oro_dias} días y ganas más en cada pedido.
          </p>
        </div>
      )}
      {club.cumple_multiplicador > 1 && (
        <div className="border-t pt-5">
          {club.cumple ? (
            <p className="flex gap-2.5 text-pretty">
              <Cake aria-hidden className="mt-0.5 size-5 shrink-0 text-enfasis" />
              {vecesCashback(club.cumple_multiplicador)} la semana del{' '}
              {formatearFecha(club.cumple, { day: 'numeric', month: 'long' })}
            </p>
          ) : (
            <Cumple veces={club.cumple_multiplicador} onCambio={onCambio} />
          )}
        </div>
      )}
    </section>
  )
}

/**
 * The parent renders this form only for a multiplier above 1: 2 reads "el doble", 3 reads "3 veces
 * tu cashback". Once the customer is read again with a birthday, the parent shows the date in
 * place of the form.
 */
function Cumple({ veces, onCambio }: Pick<ClubTarjetaProps, 'onCambio'> & { readonly veces: number }) {
  // The button stays disabled while this is empty, so the body needs no null as it does on
  // joining, where the birthday is optional.
  const [cumple, setCumple] = useState('')
  const { ocupado, cambiar } = useCambioDeCliente(onCambio)
  return (
    <div className="grid gap-3">
      <CampoCumple
        etiqueta={`Agrega tu cumpleaños para ganar ${veces === 2 ? 'el doble' : `${veces} veces tu cashback`} esa semana (solo se captura una vez)`}
        valor={cumple}
        onCambio={setCumple}
      />
      <Button
        variant="outline"
        ocupado={ocupado}
        disabled={!cumple}
        onClick={() =>
          void cambiar('club_cumple', {
            body: { cumple },
            exito: 'Cumpleaños guardado',
            alFallar: (causa) => mensajeDeError(causa, 'No se pudo guardar'),
          })
        }
      >
        Guardar
      </Button>
    </div>
  )
}
