import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'

/** Gives the phone's back button to a layer whose own component stays while it is closed. To be drawn while it is open. */
export function CerrarConAtras({ onAtras }: { readonly onAtras: () => unknown }) {
  useCerrarConAtras(onAtras)
  return null
}
