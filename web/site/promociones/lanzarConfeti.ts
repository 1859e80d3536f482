/*
 * Shoots one large burst of confetti, then small ones from both sides for 1.2 seconds, after a
 * wait of 150 ms. The library is loaded only once that wait is over, so calling off has to cover
 * three stages: the timer, the loading and the running frames.
 */
import { coloresConfeti } from '@/core/tema/coloresDePagina.ts'

const ESPERA_MS = 150
const DURACION_MS = 1_200

/** A short welcome, for whoever likes things to move. Gives what calls it off. */
export function lanzarConfeti(): () => void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return () => {}
  let cuadro = 0
  let cancelado = false
  const reloj = setTimeout(async () => {
    const { default: confeti } = await import('canvas-confetti')
    // clearTimeout cannot stop a callback that is already waiting for the import, so the flag is
    // looked at again here.
    if (cancelado) return
    const comun = { colors: coloresConfeti(), zIndex: 9999 }
    const fin = performance.now() + DURACION_MS
    void confeti({
      ...comun,
      particleCount: 90,
      spread: 100,
      startVelocity: 42,
      scalar: 1.05,
      origin: { y: 0.45 },
    })
    function desdeLosLados(): void {
      const lado = { ...comun, particleCount: 4, spread: 60, startVelocity: 50 }
      void confeti({ ...lado, angle: 60, origin: { x: 0, y: 0.75 } })
      void confeti({ ...lado, angle: 120, origin: { x: 1, y: 0.75 } })
      // Keeps the id of the latest frame, the one that calling off has to cancel.
      if (performance.now() < fin) cuadro = requestAnimationFrame(desdeLosLados)
    }
    desdeLosLados()
  }, ESPERA_MS)
  return () => {
    cancelado = true
    clearTimeout(reloj)
    cancelAnimationFrame(cuadro)
  }
}
