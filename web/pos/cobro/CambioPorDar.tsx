import { useEffect, useEffectEvent } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface CambioPorDarProps {
  readonly monto: number
  /** Somebody has gone on to something else. */
  readonly onSeguir: () => void
}

/**
 * What goes back to the customer who has just paid. It is counted out after the sale is finished, and so stands until the
 * next press or key, with room of its own: nothing that is pressed next lies below it.
 */
export function CambioPorDar({ monto, onSeguir }: CambioPorDarProps) {
  const cuanto = formatearImporte(monto)
  const seguir = useEffectEvent(onSeguir)
  useEffect(() => {
    const fin = new AbortController()
    // After the press has done its work: what is pressed must not move under the finger.
    window.addEventListener('click', () => setTimeout(seguir), { signal: fin.signal })
    // The key that finished the sale may still be held down.
    window.addEventListener('keydown', ({ repeat }) => repeat || seguir(), { signal: fin.signal })
    return () => fin.abort()
  }, [])
  return (
    <p
      role="status"
      className="flex flex-wrap items-baseline justify-between gap-x-4 rounded-xl bg-success px-5 py-3 text-success-foreground animate-aparecer"
    >
      <span className="text-xl font-semibold">Cambio</span>{' '}
      <span
        className={unirClases(
          'font-display font-semibold tabular-nums',
          // In some currencies a meal costs hundreds of thousands.
          cuanto.length > 9 ? 'text-3xl/tight' : 'text-5xl/tight',
        )}
      >
        {cuanto}
      </span>
    </p>
  )
}
