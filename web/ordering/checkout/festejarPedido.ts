import { hapticSuccess } from '@/core/movil/appMovil.ts'
import { coloresConfeti } from '@/core/tema/coloresDePagina.ts'

/** The order is on its way: the phone says so, and confetti for whoever likes things to move. */
export async function festejarPedido(): Promise<void> {
  void hapticSuccess()
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
  try {
    const { default: confeti } = await import('canvas-confetti')
    void confeti({
      particleCount: 110,
      spread: 95,
      startVelocity: 45,
      origin: { y: 0.4 },
      colors: coloresConfeti(),
      zIndex: 9999,
    })
  } catch {
    // Without its code there is no confetti, and the order stands all the same.
  }
}
