import { useEffect } from 'react'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { Esqueleto } from '@/ui/Esqueleto.tsx'

/**
 * The room of something that a screen only has when there is something to say, until that is known: as much as it took on this
 * device the last time. What stands below would otherwise move away under a finger. `hay` is undefined until it was read.
 */
export function useLugarGuardado(clave: string, hay: boolean | undefined) {
  const llave = `alto:${clave}`
  useEffect(() => {
    if (hay === false) recordar(llave, null)
  }, [llave, hay])
  const alto = hay === undefined ? Number(recordado(llave)) : 0
  return {
    alto,
    hueco: alto > 0 ? <Esqueleto alto={alto} className="rounded-xl" /> : null,
    /** For the `ref` of what has arrived. */
    medir(elemento: HTMLElement | null): void {
      // Hidden, as behind another tab on a phone, it has no height to remember.
      if (elemento?.offsetHeight) recordar(llave, String(elemento.offsetHeight))
    },
  }
}
