import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'

/** The date of a moment on this device, as `YYYY-MM-DD`. Where the branch's date is meant, take `fechaEnZona`. */
export function fechaLocal(momento = new Date()): string {
  // Sweden writes its dates this way.
  return formatoDeFecha('sv-SE', {}).format(momento)
}
