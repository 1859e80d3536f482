/*
 * Draws a link as an SVG QR code through a query keyed by that link, with a pulsing block of the
 * same size until the drawing is there.
 */
import { useQuery } from '@tanstack/react-query'
import { toString as dibujarQr } from 'qrcode'

/** The link as a code for the guest's own phone. */
export function QrResena({ url }: { readonly url: string }) {
  const { data: svg } = useQuery({
    queryKey: ['qr', url],
    // The same link gives the same drawing, so age alone is no reason to draw it again.
    queryFn: () => dibujarQr(url, { type: 'svg', margin: 1, errorCorrectionLevel: 'M' }),
    staleTime: Number.POSITIVE_INFINITY,
  })
  return (
    <div className="size-36 shrink-0 rounded-xl bg-white p-1.5">
      {svg ? (
        <img
          src={`data:image/svg+xml,${encodeURIComponent(svg)}`}
          alt="Código QR para dejar una reseña"
          className="size-full"
        />
      ) : (
        <div className="size-full animate-pulse rounded-lg bg-muted" />
      )}
    </div>
  )
}
