import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'

/** Tells whoever paid by card what he has back: a bank shows it days later. */
export function RegresaALaTarjeta({ devuelto }: { readonly devuelto?: number | null | undefined }) {
  if (!Number(devuelto)) return null
  return (
    <p className="text-pretty">
      <strong className="font-semibold">
        Te devolvemos {formatearMoneda(Number(devuelto))} a tu tarjeta.
      </strong>{' '}
      Tu banco puede tardar unos días en mostrarlo.
    </p>
  )
}
