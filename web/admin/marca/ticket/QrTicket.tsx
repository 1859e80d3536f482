/*
 * Draws a text as an SVG QR code, one unit of the view box per module, with all dark modules in a
 * single path; without a matrix for the text it renders nothing.
 */
import { matrizQr } from '@/printing/ticket/matrizQr.ts'

/** Light modules around the code, without which a phone does not find it. */
const ORILLA = 2

export function QrTicket({ texto }: { readonly texto: string }) {
  const modulos = matrizQr(texto)
  if (!modulos) return null
  // The margin counts on both sides: 21 modules give 25.
  const lado = modulos.length + 2 * ORILLA
  const oscuros = modulos.flatMap((fila, y) =>
    fila.flatMap((oscuro, x) => (oscuro ? `M${x + ORILLA} ${y + ORILLA}h1v1h-1z` : [])),
  )
  return (
    <svg
      role="img"
      aria-label={`Código QR: ${texto}`}
      viewBox={`0 0 ${lado} ${lado}`}
      shapeRendering="crispEdges"
      className="mx-auto block w-[45%]"
    >
      <path fill="#fff" d={`M0 0h${lado}v${lado}H0z`} />
      <path fill="#111" d={oscuros.join('')} />
    </svg>
  )
}
