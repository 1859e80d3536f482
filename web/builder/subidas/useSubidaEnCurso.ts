import { useId, useSyncExternalStore } from 'react'
import { Oyentes } from '@/ui/Oyentes.ts'

const enCurso = new Map<string, unknown>()
const oyentes = new Oyentes()

/**
 * How far the upload for a field has come, and the way to tell it. It outlives the field: people edit something else
 * meanwhile, and whoever found the field idle on coming back would send the file again. `lugar` names the field.
 */
export function useSubidaEnCurso<Avance>(lugar?: string) {
  const propio = useId()
  const clave = lugar ?? propio
  const avance = useSyncExternalStore(oyentes.suscribir, () => (enCurso.get(clave) ?? null) as Avance | null)
  function ponerAvance(nuevo: Avance | null): void {
    if (nuevo === null) enCurso.delete(clave)
    else enCurso.set(clave, nuevo)
    oyentes.avisar()
  }
  return [avance, ponerAvance] as const
}

/** Whether something is being uploaded that would be lost with the page. */
export function useHaySubidas(): boolean {
  return useSyncExternalStore(oyentes.suscribir, () => enCurso.size > 0)
}
