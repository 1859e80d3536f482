import { enAppNativa } from '@/core/direccion/enAppNativa.ts'

type Complementos = typeof import('@/core/movil/complementos.ts')

const ESPERA_ARRANQUE_MS = 350

export const isNative = enAppNativa()

/** Dark status bar while the app starts, light once its page stands. */
export async function initNativeApp(): Promise<void> {
  await conComplementos(async ({ barraDeEstado, esAndroid }) => {
    await barraDeEstado.setStyle({ style: 'DARK' })
    if (esAndroid) await barraDeEstado.setBackgroundColor({ color: '#000000' })
  })
  await conComplementos(async ({ barraDeEstado, pantallaDeArranque, esAndroid }) => {
    await new Promise((seguir) => setTimeout(seguir, ESPERA_ARRANQUE_MS))
    await Promise.allSettled([
      pantallaDeArranque.hide(),
      barraDeEstado.setStyle({ style: 'LIGHT' }),
      esAndroid && barraDeEstado.setBackgroundColor({ color: '#FBF9F6' }),
    ])
  })
}

export function haptic(fuerza: 'light' | 'medium' | 'heavy' = 'light'): Promise<void> {
  const style = ({ light: 'LIGHT', medium: 'MEDIUM', heavy: 'HEAVY' } as const)[fuerza]
  return conComplementos(({ vibracion }) => vibracion.impact({ style }))
}

export function hapticSuccess(): Promise<void> {
  return conComplementos(({ vibracion }) => vibracion.notification({ type: 'SUCCESS' }))
}

async function conComplementos(tarea: (complementos: Complementos) => Promise<void>): Promise<void> {
  if (!isNative) return
  try {
    await tarea(await import('@/core/movil/complementos.ts'))
  } catch {
    // Without them only the phone's status bar and vibration are missing.
  }
}
