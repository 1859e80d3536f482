import { useEffect, useEffectEvent } from 'react'
import { ponerCapa, salirConAtras } from '@/ui/capas.ts'
import { permitirRecarga } from '@/ui/usePreguntarAlRecargar.ts'

const preguntas = new Set<() => Promise<boolean>>()

/** While there is something to lose, the phone's back button leaves the page only after a yes. */
export function usePreguntarAlSalir(hayQuePerder: boolean, preguntar: () => Promise<boolean>): void {
  const alSalir = useEffectEvent(preguntar)
  useEffect(() => {
    if (!hayQuePerder) return
    const pregunta = () => alSalir()
    preguntas.add(pregunta)
    const quitar = ponerCapa(async () => {
      if (!(await pregunta())) return
      permitirRecarga()
      quitar()
      salirConAtras()
    }, true)
    return () => {
      preguntas.delete(pregunta)
      quitar()
    }
  }, [hayQuePerder])
}

/** Asks the same before a part of the page goes that holds unsaved work. */
export async function puedePerderse(): Promise<boolean> {
  for (const preguntar of preguntas) if (!(await preguntar())) return false
  return true
}

/** Asks the same before the page is loaded anew. */
export async function puedeRecargarse(): Promise<boolean> {
  if (!(await puedePerderse())) return false
  if (preguntas.size > 0) permitirRecarga()
  return true
}
