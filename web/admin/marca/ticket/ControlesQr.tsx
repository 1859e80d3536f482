/*
 * Controls for the ticket's QR code, where the chosen type decides which further fields appear.
 * Changing the type sends only tipo, so a link or text entered earlier stays in the design while
 * its field is hidden.
 */
import type { ControlesDeSeccion } from '@/admin/marca/ticket/ControlesDeSeccion.ts'
import { EnlaceDelDiseno } from '@/admin/marca/ticket/EnlaceDelDiseno.tsx'
import { TextoDeTicket } from '@/admin/marca/ticket/TextoDeTicket.tsx'
import { LIMITES_TICKET } from '@/printing/ticket/disenoTicket.ts'
import { Campo } from '@/ui/Campo.tsx'
import { Selector } from '@/ui/Selector.tsx'

/**
 * The values are compared by name below and in guardar of the editor, so renaming one means
 * changing it there too.
 */
const TIPOS = [
  { valor: 'ninguno', etiqueta: 'Sin código QR' },
  { valor: 'resena', etiqueta: 'Reseña en Google de la sucursal' },
  { valor: 'sitio', etiqueta: 'Tu sitio web / menú en línea' },
  { valor: 'personalizado', etiqueta: 'Otra liga' },
] as const

export function ControlesQr({ valor, cambiar, ejemplo }: ControlesDeSeccion<'qr'>) {
  const { tipo, url } = valor
  return (
    <>
      <Campo etiqueta="A dónde lleva">
        <Selector valor={tipo} opciones={TIPOS} onCambio={(elegido) => cambiar({ tipo: elegido })} />
      </Campo>
      {tipo === 'resena' && !ejemplo.sucursal?.resenaUrl && (
        <p role="status" className="text-sm text-pretty text-warning">
          Esta sucursal no tiene liga de reseña: pégala en{' '}
          <EnlaceDelDiseno a="/pos/sucursales">Sucursales</EnlaceDelDiseno>. Mientras, el ticket sale sin QR.
        </p>
      )}
      {tipo === 'personalizado' && (
        <TextoDeTicket
          etiqueta="Liga del QR"
          placeholder="https://…"
          limite={LIMITES_TICKET.qrUrl}
          valor={url}
          onCambio={(liga) => cambiar({ url: liga.trim() })}
          error={url && !url.startsWith('https://') ? 'La liga debe empezar con https://' : undefined}
        />
      )}
      {tipo !== 'ninguno' && (
        <TextoDeTicket
          etiqueta="Texto arriba del QR"
          placeholder="Regálanos una reseña"
          limite={LIMITES_TICKET.qrTexto}
          valor={valor.texto}
          onCambio={(texto) => cambiar({ texto })}
        />
      )}
    </>
  )
}
