import { useLocation, useSearchParams } from 'react-router'
import { rutaSeguraMismoOrigen } from '@/core/enlaces/rutaSeguraMismoOrigen.ts'

/** Where somebody goes once he has signed in, and how the pages on the way there keep it. */
export function useRegreso() {
  const [parametros] = useSearchParams()
  // The pages that ask to sign in name themselves in the state of their link.
  const { state } = useLocation()
  const destino = rutaSeguraMismoOrigen(parametros.get('next') ?? state?.desde)
  return {
    destino,
    conRegreso: (ruta: string) => (destino === '/' ? ruta : `${ruta}?next=${encodeURIComponent(destino)}`),
  }
}
