/*
 * Shows someone outside the club what it gives and lets him join, with a birthday if he wants. The
 * list of advantages is built from the club's own figures and leaves out what this club does not
 * grant. Joining goes through the customer-change hook, which gets the callback that reads the
 * customer again.
 */
import { Check, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { CampoCumple } from '@/ordering/club/CampoCumple.tsx'
import type { ClubTarjetaProps } from '@/ordering/club/ClubTarjeta.tsx'
import { enPesos } from '@/ordering/club/enPesos.ts'
import { listaDiasDobles } from '@/ordering/club/listaDiasDobles.ts'
import { vecesCashback } from '@/ordering/club/textosDelClub.ts'
import { useCambioDeCliente } from '@/ordering/cuenta/useCambioDeCliente.ts'
import { Button } from '@/ui/Button.tsx'

/** What the club gives, for a customer who has not joined yet. */
export function InvitacionAlClub({ club, onCambio }: ClubTarjetaProps) {
  // Empty means that no date was chosen. It is sent as null, so joining works without a birthday.
  const [cumple, setCumple] = useState('')
  const { ocupado, cambiar } = useCambioDeCliente(onCambio)
  const nombre = nombreClubLealtad()
  // Empty when the club has no double days, which drops their line from the list below.
  const dias = listaDiasDobles(club.dias_dobles)
  // Each entry is a bold part and the text that follows it; the birthday entry has an empty bold
  // part, so nothing bold is rendered. The text is also the React key, so no two entries may share
  // it. Number makes the percentages compare as amounts, since as texts '10' would come before
  // '5'. With pct_base 5, pct_dias 10 and dias_dobles [6], the first two lines read "5 % de
  // cashback en cada compra" and "10 % los sábados".
  const ventajas = [
    [`${club.pct_base} %`, ' de cashback en cada compra'],
    ...(dias && Number(club.pct_dias) > Number(club.pct_base)
      ? [[`${club.pct_dias} %`, ` los ${dias}`]]
      : []),
    ...(club.bono_bienvenida > 0
      ? [
          [
            enPesos(club.bono_bienvenida),
            ` de regalo en tu primera compra de ${enPesos(club.bono_compra_min)} o más (uno por celular)`,
          ],
        ]
      : []),
    ...(club.cumple_multiplicador > 1
      ? [['', `${vecesCashback(club.cumple_multiplicador)} la semana de tu cumpleaños`]]
      : []),
  ]
  return (
    <section className="sitio-tarjeta overflow-hidden">
      <header className="bg-primary p-5 text-primary-foreground sm:p-6">
        <h2 className="sitio-h flex items-center gap-2.5 text-2xl">
          <Sparkles aria-hidden className="size-6 shrink-0" />
          {nombre}
        </h2>
        <p className="mt-2 text-pretty">
          Te regresamos dinero en cada pedido para que lo uses en el siguiente.
        </p>
      </header>
      <div className="grid gap-5 p-5 sm:p-6">
        <ul className="grid gap-2.5">
          {ventajas.map(([cuanto, texto]) => (
            <li key={texto} className="flex gap-3">
              <Check aria-hidden className="mt-0.5 size-5 shrink-0 text-enfasis" />
              <span className="text-pretty">
                {cuanto && <strong>{cuanto}</strong>}
                {texto}
              </span>
            </li>
          ))}
        </ul>
        <CampoCumple
          etiqueta="Tu cumpleaños (opcional, no se puede cambiar después)"
          valor={cumple}
          onCambio={setCumple}
        />
        <Button
          size="lg"
          ocupado={ocupado}
          onClick={() =>
            void cambiar('club_unirme', {
              body: { cumple: cumple || null },
              exito: `¡Ya eres parte de ${nombre}!`,
              alFallar: (causa) => mensajeDeError(causa, 'No se pudo completar'),
            })
          }
        >
          Unirme gratis
        </Button>
        <Link to="/club" className="sitio-enlace -my-2 justify-self-center">
          Cómo funciona y condiciones
        </Link>
      </div>
    </section>
  )
}
