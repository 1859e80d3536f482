/*
 * Fixes what a ticket design is made of: its sections with their labels, the length limit of each
 * text, and the design used where nothing is stored. The default takes its section order from the
 * list of sections, so the two cannot drift apart. Stored designs are checked against all three
 * when they are normalized.
 */
import type { DisenoTicket, SeccionTicket } from '@/printing/DisenoTicket.ts'

/**
 * The order counts: it is the default printing order, and sections that a stored order lacks are
 * appended in it. An id that is not listed here gets dropped from stored orders.
 */
export const SECCIONES_TICKET: readonly { readonly id: SeccionTicket; readonly etiqueta: string }[] = [
  { id: 'encabezado', etiqueta: 'Encabezado' },
  { id: 'datos', etiqueta: 'Datos de la cuenta' },
  { id: 'platillos', etiqueta: 'Platillos' },
  { id: 'totales', etiqueta: 'Totales' },
  { id: 'qr', etiqueta: 'Código QR' },
  { id: 'pie', etiqueta: 'Pie del ticket' },
]

/** How long each text may be. */
export const LIMITES_TICKET = {
  frase: 80,
  razonSocial: 120,
  rfc: 13,
  direccionFiscal: 200,
  titulo: 30,
  qrUrl: 500,
  qrTexto: 60,
  pieTexto: 500,
  leyenda: 160,
} as const

/** What a restaurant prints that has designed nothing. */
export const TICKET_PREDETERMINADO: DisenoTicket = {
  v: 1,
  anchoPapel: 58,
  orden: SECCIONES_TICKET.map(({ id }) => id),
  encabezado: {
    logo: true,
    tamanoLogo: 'mediano',
    nombre: false,
    nombreGrande: true,
    frase: '',
    razonSocial: '',
    rfc: '',
    direccionFiscal: '',
    sucursal: true,
    direccionSucursal: false,
    telefonoSucursal: false,
  },
  datos: {
    titulo: 'CUENTA',
    folio: true,
    folioGrande: false,
    tipo: true,
    cliente: false,
    mesero: false,
    personas: false,
    fecha: true,
  },
  platillos: { notas: false, precioUnitario: false },
  totales: { iva: 'ninguno', totalGrande: false, propinaSugerida: [] },
  qr: { tipo: 'ninguno', url: '', texto: 'Regalanos una resena' },
  pie: { texto: '', whatsapp: true, redes: false, sitio: true, leyenda: '' },
}
