export type SeccionTicket = 'encabezado' | 'datos' | 'platillos' | 'totales' | 'qr' | 'pie'

/** Millimetres. */
export type AnchoPapel = 58 | 80

/** What a restaurant's printed ticket shows, and in which order. */
export interface DisenoTicket {
  readonly v: 1
  readonly anchoPapel: AnchoPapel
  readonly orden: readonly SeccionTicket[]
  readonly encabezado: {
    readonly logo: boolean
    readonly tamanoLogo: 'chico' | 'mediano' | 'grande'
    readonly nombre: boolean
    readonly nombreGrande: boolean
    readonly frase: string
    readonly razonSocial: string
    readonly rfc: string
    readonly direccionFiscal: string
    readonly sucursal: boolean
    readonly direccionSucursal: boolean
    readonly telefonoSucursal: boolean
  }
  readonly datos: {
    readonly titulo: string
    readonly folio: boolean
    readonly folioGrande: boolean
    readonly tipo: boolean
    readonly cliente: boolean
    readonly mesero: boolean
    readonly personas: boolean
    readonly fecha: boolean
  }
  readonly platillos: {
    readonly notas: boolean
    readonly precioUnitario: boolean
  }
  readonly totales: {
    readonly iva: 'ninguno' | 'incluido' | 'desglosado'
    readonly totalGrande: boolean
    /** Percentages, ascending. */
    readonly propinaSugerida: readonly number[]
  }
  readonly qr: {
    readonly tipo: 'ninguno' | 'resena' | 'sitio' | 'personalizado'
    readonly url: string
    readonly texto: string
  }
  readonly pie: {
    readonly texto: string
    readonly whatsapp: boolean
    readonly redes: boolean
    readonly sitio: boolean
    readonly leyenda: string
  }
}
