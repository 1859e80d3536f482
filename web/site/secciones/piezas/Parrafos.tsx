import { unirClases } from '@/ui/unirClases.ts'

interface ParrafosProps {
  readonly lineas: readonly string[]
  /** Lets the first one lead into the others. */
  readonly destacaPrimero?: boolean
  readonly className?: string
}

export function Parrafos({ lineas, destacaPrimero = false, className }: ParrafosProps) {
  if (lineas.length === 0) return null
  return (
    <div className={unirClases('grid gap-4', className)}>
      {lineas.map((linea, lugar) => (
        <p
          // biome-ignore lint/suspicious/noArrayIndexKey: a text may say the same line twice, and its lines never move.
          key={lugar}
          className={unirClases(
            'text-pretty',
            destacaPrimero && lugar === 0 ? 'text-xl/relaxed' : 'sitio-texto',
          )}
        >
          {linea}
        </p>
      ))}
    </div>
  )
}
