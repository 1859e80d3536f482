import { useSearchParams } from 'react-router'
import { rutaSeguraMismoOrigen } from '@/core/enlaces/rutaSeguraMismoOrigen.ts'

/** Where somebody goes once he has signed in, and how the pages on the way there keep it. */
export function useRegreso() {
  const [parametros] = useSearchParams()
  const destino = rutaSeguraMismoOrigen(parametros.get('next'))
  return {
    destino,
    conRegreso: (ruta: string) => (destino === '/' ? ruta : `${ruta}?next=${encodeURIComponent(destino)}`),
  }
}
