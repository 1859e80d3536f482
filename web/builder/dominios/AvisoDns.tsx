/** Where a domain's records lead instead. */
export function AvisoDns({ mensaje }: { readonly mensaje: string | undefined }) {
  if (!mensaje) return null
  return (
    <p className="rounded-lg border border-warning/40 bg-warning/8 px-4 py-3 text-pretty break-words">
      {mensaje}
    </p>
  )
}
