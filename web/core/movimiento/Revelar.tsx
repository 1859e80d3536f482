import { type ComponentPropsWithoutRef, useRef } from 'react'
import { CLASE_APARICION, estiloAparicion } from '@/core/movimiento/aparicion.ts'
import { useYaVisto } from '@/core/movimiento/useYaVisto.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface Props extends ComponentPropsWithoutRef<'div'> {
  /** Seconds to wait once the block is in view. */
  delay?: number
  /** Pixels that it rises. */
  y?: number
}

/** Fades a block in, once, when it comes into view. */
export function Revelar({ delay = 0, y = 18, className, style, ...resto }: Props) {
  const bloque = useRef<HTMLDivElement>(null)
  const visto = useYaVisto(bloque)
  return (
    <div
      ref={bloque}
      className={unirClases(CLASE_APARICION, className)}
      style={{ ...style, ...estiloAparicion(visto, y, `${delay}s`) }}
      {...resto}
    />
  )
}
