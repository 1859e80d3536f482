import { useSyncExternalStore } from 'react'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'

const oyentes = new Set<() => void>()
let ahora = ahoraServidor()
let reloj: ReturnType<typeof setInterval> | undefined

function avanzar(): void {
  ahora = ahoraServidor()
  for (const oyente of oyentes) oyente()
}

function suscribir(oyente: () => void): () => void {
  ahora = ahoraServidor()
  oyentes.add(oyente)
  reloj ??= setInterval(avanzar, 1_000)
  return () => {
    oyentes.delete(oyente)
    if (oyentes.size > 0) return
    clearInterval(reloj)
    reloj = undefined
  }
}

/** What `leer` makes of the backend's time. The component is drawn anew only when that is another number or text. */
export function useCadaSegundo<Valor extends number | string>(leer: (ahora: number) => Valor): Valor {
  return useSyncExternalStore(suscribir, () => leer(ahora))
}
