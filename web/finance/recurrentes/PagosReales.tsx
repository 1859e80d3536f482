interface PagosRealesProps {
  readonly variante: 'nomina' | 'fijos'
}

/** What was really paid of the list above it. It is still being made. */
export default function PagosReales(_: PagosRealesProps) {
  return null
}
