interface PuntoDeAreaProps {
  readonly color: string | null | undefined
}

/** The dot by which people find their area's lists. */
export function PuntoDeArea({ color }: PuntoDeAreaProps) {
  return (
    <span
      aria-hidden
      className="inline-block size-2.5 shrink-0 rounded-full"
      style={{ backgroundColor: color || '#3B82F6' }}
    />
  )
}
