/*
 * Controls for the order data on the ticket: a title, the folio with its size, and a row of plain
 * switches drawn from a list. They hold no state; each one reads its value from valor and reports
 * just its own key through cambiar.
 */
import type { ControlesDeSeccion } from '@/admin/marca/ticket/ControlesDeSeccion.ts'
import { InterruptorConDetalle } from '@/admin/marca/ticket/InterruptorConDetalle.tsx'
import { TextoDeTicket } from '@/admin/marca/ticket/TextoDeTicket.tsx'
import { LIMITES_TICKET } from '@/printing/ticket/disenoTicket.ts'

/**
 * The literal keys index valor directly, so each must be a yes-or-no member of “datos”. The order
 * here is the order on the screen.
 */
const OTROS = [
  { clave: 'tipo', etiqueta: 'Mesa o tipo de pedido' },
  { clave: 'cliente', etiqueta: 'Nombre del cliente' },
  { clave: 'mesero', etiqueta: 'Mesero que atendió' },
  { clave: 'personas', etiqueta: 'Número de personas' },
  { clave: 'fecha', etiqueta: 'Fecha y hora' },
] as const

/**
 * Switching the folio off hides the size switch but changes only folio, so folioGrande comes back
 * as it was.
 */
export function ControlesDatos({ valor, cambiar }: ControlesDeSeccion<'datos'>) {
  return (
    <>
      <TextoDeTicket
        etiqueta="Título"
        placeholder="CUENTA"
        limite={LIMITES_TICKET.titulo}
        valor={valor.titulo}
        onCambio={(titulo) => cambiar({ titulo })}
      />
      <InterruptorConDetalle etiqueta="Folio" valor={valor.folio} onCambio={(folio) => cambiar({ folio })}>
        <InterruptorConDetalle
          chico
          etiqueta="En letra grande"
          valor={valor.folioGrande}
          onCambio={(folioGrande) => cambiar({ folioGrande })}
        />
      </InterruptorConDetalle>
      {OTROS.map(({ clave, etiqueta }) => (
        <InterruptorConDetalle
          key={clave}
          etiqueta={etiqueta}
          valor={valor[clave]}
          onCambio={(activo) => cambiar({ [clave]: activo })}
        />
      ))}
    </>
  )
}
