/*
 * Shows the strength of a password as four bars and as a text. The bars are hidden from screen
 * readers; the text carries the given id, so that an input can name it as its description.
 */
import { clsx } from 'clsx'
import { fuerzaContrasena, textoFuerza } from '@/platform/signup/fuerzaContrasena.ts'

/**
 * The index is the strength, from 0 to 4, and all lit bars share its colour. Strength 3 lights
 * three bars in the same colour that strength 2 gives to two; strength 0 still lights the first
 * one, in red.
 */
const COLORES = ['bg-red-600', 'bg-amber-500', 'bg-emerald-400', 'bg-emerald-400', 'bg-emerald-700']

interface FuerzaClaveProps {
  readonly id: string
  readonly clave: string
  /** Whether the person has left the field with too short a password. */
  readonly corta: boolean
}

export function FuerzaClave({ id, clave, corta }: FuerzaClaveProps) {
  const fuerza = fuerzaContrasena(clave)
  return (
    <div className="flex items-center gap-3 pt-2">
      <div aria-hidden className="grid grow grid-cols-4 gap-1.5">
        {[1, 2, 3, 4].map((barra) => (
          <span
            key={barra}
            className={clsx(
              'h-1.5 rounded-full transition-colors',
              fuerza >= barra || (fuerza === 0 && barra === 1) ? COLORES[fuerza] : 'bg-border',
            )}
          />
        ))}
      </div>
      <p
        id={id}
        className={clsx(
          'w-36 text-right text-sm tabular-nums',
          corta ? 'text-destructive' : 'text-muted-foreground',
        )}
      >
        {textoFuerza(clave)}
      </p>
    </div>
  )
}
