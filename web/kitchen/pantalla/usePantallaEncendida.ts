import { useEffect } from 'react'

/** Keeps the device from going dark while the screen is shown. Browsers take the lock away with every pause. */
export function usePantallaEncendida(): void {
  useEffect(() => {
    if (!navigator.wakeLock) return
    let candado: WakeLockSentinel | null = null
    let pidiendo = false
    let cerrada = false

    async function pedir() {
      if (pidiendo || document.visibilityState !== 'visible' || (candado && !candado.released)) return
      pidiendo = true
      // A device that is short of power refuses; the next touch asks again.
      candado = await navigator.wakeLock.request('screen').catch(() => null)
      pidiendo = false
      if (cerrada) void candado?.release()
    }
    const momentos = [
      [document, 'visibilitychange'],
      [document, 'pointerdown'],
      [window, 'focus'],
    ] as const
    for (const [donde, cuando] of momentos) donde.addEventListener(cuando, pedir)
    void pedir()
    return () => {
      cerrada = true
      for (const [donde, cuando] of momentos) donde.removeEventListener(cuando, pedir)
      void candado?.release()
    }
  }, [])
}
