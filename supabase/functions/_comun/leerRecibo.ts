import { preguntarIA } from './preguntarIA.ts'

export interface PartidaLeida {
  readonly descripcion: string
  readonly cantidad: number | null
  readonly unidad: string | null
  readonly importe: number | null
}

export interface ReciboLeido {
  readonly proveedor: string | null
  readonly partidas: readonly PartidaLeida[]
}

/** A photo takes longer to read than a text. */
const ESPERA_MS = 45_000

const INSTRUCCIONES = `Lee el recibo de compra de un restaurante. Copia cada producto como está escrito, en su orden, con la
cantidad, la unidad y el importe que dice su renglón; deja en null lo que no se lee. No pongas totales, impuestos ni pagos
como productos. Si no es un recibo, no pongas ningún producto.`

const o = (type: string) => ({ type: [type, 'null'] })
const FORMA = {
  type: 'object',
  additionalProperties: false,
  required: ['proveedor', 'partidas'],
  properties: {
    proveedor: o('string'),
    partidas: {
      type: 'array',
      items: {
        type: 'object',
        additionalProperties: false,
        required: ['descripcion', 'cantidad', 'unidad', 'importe'],
        properties: {
          descripcion: { type: 'string' },
          cantidad: o('number'),
          unidad: o('string'),
          importe: o('number'),
        },
      },
    },
  },
}

/** What stands on the photo of a receipt. Null where nobody reads them, and for a PDF. */
export async function leerRecibo(empresa: string, foto: Blob): Promise<ReciboLeido | null> {
  if (!foto.type.startsWith('image/')) return null
  const leido = await preguntarIA({
    empresa,
    instrucciones: INSTRUCCIONES,
    texto: 'El recibo está en la imagen.',
    imagenes: [{ tipo: foto.type, datos: new Uint8Array(await foto.arrayBuffer()) }],
    forma: FORMA,
    esperaMs: ESPERA_MS,
  })
  if (!leido) return null
  const { proveedor, partidas } = Object(leido)
  return {
    proveedor: textoDe(proveedor),
    partidas: (Array.isArray(partidas) ? partidas : []).flatMap((partida) => {
      const { descripcion, cantidad, unidad, importe } = Object(partida)
      const texto = textoDe(descripcion)
      if (!texto) return []
      return {
        descripcion: texto,
        cantidad: numeroDe(cantidad),
        unidad: textoDe(unidad),
        importe: numeroDe(importe),
      }
    }),
  }
}

const textoDe = (valor: unknown): string | null =>
  typeof valor === 'string' ? valor.trim().slice(0, 200) || null : null

/** Null for what no receipt holds, a barcode in the column of amounts for instance. */
const numeroDe = (valor: unknown): number | null =>
  typeof valor === 'number' && Math.abs(valor) < 10_000_000 ? valor : null
