import { useEffect, useEffectEvent } from 'react'
import { flushSync } from 'react-dom'
import { ponerCapa, salirConAtras } from '@/ui/capas.ts'
import { permitirRecarga } from '@/ui/usePreguntarAlRecargar.ts'

interface PorPerder {
  readonly preguntar: () => Promise<boolean>
  /** Takes the changes out of a form that would otherwise keep them for the next time. */
  readonly descartar?: (() => void) | undefined
}

const porPerder = new Set<() => PorPerder>()
const capas = new Set<() => void>()

/** While there is something to lose, neither a link nor the phone's back button leaves the page without a yes. */
export function usePreguntarAlSalir(
  hayQuePerder: boolean,
  preguntar: PorPerder['preguntar'],
  descartar?: () => void,
): void {
  usePorPerder(hayQuePerder, preguntar, descartar)
  useEffect(() => {
    if (!hayQuePerder) return
    const quitar = ponerCapa(() => void salirSiPuede(), true)
    capas.add(quitar)
    return () => {
      capas.delete(quitar)
      quitar()
    }
  }, [hayQuePerder])
}

/** The same for what lies over the page, whose own layer has the back button. */
export function usePorPerder(
  hayQuePerder: boolean,
  preguntar: PorPerder['preguntar'],
  descartar?: () => void,
): void {
  const alPerderse = useEffectEvent(() => ({ preguntar, descartar }))
  useEffect(() => {
    if (!hayQuePerder) return
    const leer = () => alPerderse()
    porPerder.add(leer)
    return () => void porPerder.delete(leer)
  }, [hayQuePerder])
}

export const hayQuePerder = (): boolean => porPerder.size > 0

async function salirSiPuede(): Promise<void> {
  if (!(await puedePerderse())) return
  permitirRecarga()
  for (const quitar of capas) quitar()
  salirConAtras()
}

/** Asks before a part of the page goes that holds unsaved work. Several forms with the same question ask it once. */
export async function puedePerderse(): Promise<boolean> {
  const todo = [...porPerder].map((leer) => leer())
  for (const preguntar of new Set(todo.map((uno) => uno.preguntar))) if (!(await preguntar())) return false
  const descartes = todo.flatMap(({ descartar }) => descartar ?? [])
  if (descartes.length > 0) flushSync(() => descartes.forEach((descartar) => void descartar()))
  return true
}

/** Asks the same before the page is loaded anew. */
export async function puedeRecargarse(): Promise<boolean> {
  if (!(await puedePerderse())) return false
  if (porPerder.size > 0) permitirRecarga()
  return true
}
