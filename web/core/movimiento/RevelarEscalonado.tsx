import {
  type ComponentPropsWithoutRef,
  createContext,
  useContext,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { CLASE_APARICION, estiloAparicion } from '@/core/movimiento/aparicion.ts'
import { useYaVisto } from '@/core/movimiento/useYaVisto.ts'
import { unirClases } from '@/ui/unirClases.ts'

const Escalera = createContext({ visto: true, gap: 0 })

interface PropsEscalera extends ComponentPropsWithoutRef<'div'> {
  /** Seconds between one item and the next. */
  gap?: number
}

/** Brings its `ItemEscalonado` children in one after another, once, when it comes into view. */
export function RevelarEscalonado({ gap = 0.07, ...resto }: PropsEscalera) {
  const bloque = useRef<HTMLDivElement>(null)
  const visto = useYaVisto(bloque)
  return (
    <Escalera value={{ visto, gap }}>
      <div ref={bloque} data-escalera {...resto} />
    </Escalera>
  )
}

interface PropsItem extends ComponentPropsWithoutRef<'div'> {
  /** Pixels that it rises. */
  y?: number
}

export function ItemEscalonado({ y = 18, className, style, ...resto }: PropsItem) {
  const { visto, gap } = useContext(Escalera)
  const item = useRef<HTMLDivElement>(null)
  const [lugar, setLugar] = useState(0)

  useLayoutEffect(() => {
    const este = item.current
    const escalones = este?.closest('[data-escalera]')?.querySelectorAll('[data-escalon]')
    if (este && escalones) setLugar(Array.from(escalones).indexOf(este))
  }, [])

  return (
    <div
      ref={item}
      data-escalon
      className={unirClases(CLASE_APARICION, className)}
      style={{ ...style, ...estiloAparicion(visto, y, `${lugar * gap}s`) }}
      {...resto}
    />
  )
}
