/*
 * Controls for the end of the ticket: the closing message, the contact details to print and a
 * final legend. Values come in through valor and leave through cambiar, one key at a time. From
 * the example data only the company is used, to show which message stands in for an empty one.
 */
import type { ControlesDeSeccion } from '@/admin/marca/ticket/ControlesDeSeccion.ts'
import { AMarca } from '@/admin/marca/ticket/EnlaceDelDiseno.tsx'
import { InterruptorConDetalle } from '@/admin/marca/ticket/InterruptorConDetalle.tsx'
import { TextoDeTicket } from '@/admin/marca/ticket/TextoDeTicket.tsx'
import { LIMITES_TICKET } from '@/printing/ticket/disenoTicket.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

/**
 * Used both as the button's wording and as the text it stores, so the two cannot differ.
 */
const LEYENDA = 'Este ticket no es un comprobante fiscal'

/**
 * The placeholder uses ||, so an empty company footer also falls through to the thanks: with the
 * name “Lupita” it reads “Lupita agradece su visita”. It is only shown, and texto stays empty. The
 * button for the legend is there while leyenda is empty; using it fills the field and so removes
 * the button, and clearing the field brings it back.
 */
export function ControlesPie({ valor, cambiar, ejemplo: { empresa } }: ControlesDeSeccion<'pie'>) {
  return (
    <>
      <Campo etiqueta="Mensaje">
        <AreaTexto
          rows={3}
          value={valor.texto}
          maxLength={LIMITES_TICKET.pieTexto}
          placeholder={empresa.pie || `${empresa.nombre} agradece su visita`}
          onChange={({ target }) => cambiar({ texto: target.value })}
        />
      </Campo>
      <InterruptorConDetalle
        etiqueta="WhatsApp para pedidos"
        ayuda="El de la sucursal; si no tiene, el del restaurante."
        valor={valor.whatsapp}
        onCambio={(whatsapp) => cambiar({ whatsapp })}
      />
      <InterruptorConDetalle
        etiqueta="Redes sociales"
        ayuda={
          <>
            Instagram, Facebook y TikTok de <AMarca />.
          </>
        }
        valor={valor.redes}
        onCambio={(redes) => cambiar({ redes })}
      />
      <InterruptorConDetalle
        etiqueta="Sitio web"
        valor={valor.sitio}
        onCambio={(sitio) => cambiar({ sitio })}
      />
      <div>
        <TextoDeTicket
          etiqueta="Leyenda final"
          placeholder="Opcional"
          limite={LIMITES_TICKET.leyenda}
          valor={valor.leyenda}
          onCambio={(leyenda) => cambiar({ leyenda })}
        />
        {!valor.leyenda && (
          <Button
            variant="link"
            className="min-h-11 justify-start px-0 text-left whitespace-normal"
            onClick={() => cambiar({ leyenda: LEYENDA })}
          >
            Usar “{LEYENDA}”
          </Button>
        )}
      </div>
    </>
  )
}
