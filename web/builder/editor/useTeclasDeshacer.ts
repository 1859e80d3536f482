import { useEffect, useEffectEvent } from 'react'

/** Ctrl or Cmd with Z, except in a text, which takes back its own typing. `donde` tells where the keys are pressed. */
export function useTeclasDeshacer(
  donde: () => EventTarget | null | undefined,
  deshacer: () => void,
  rehacer: () => void,
): void {
  const alTeclear = useEffectEvent((evento: Event) => {
    const { ctrlKey, metaKey, shiftKey, key, target } = evento as KeyboardEvent
    if (!(ctrlKey || metaKey) || key.toLowerCase() !== 'z') return
    // Not checked with `instanceof`: in the preview elements are of another window's class.
    if ((target as Partial<Element>).closest?.('input, textarea, [contenteditable="true"]')) return
    evento.preventDefault()
    if (shiftKey) rehacer()
    else deshacer()
  })
  const buscar = useEffectEvent(donde)
  useEffect(() => {
    const ventana = buscar()
    const oir = (evento: Event) => alTeclear(evento)
    ventana?.addEventListener('keydown', oir)
    return () => ventana?.removeEventListener('keydown', oir)
  }, [])
}
