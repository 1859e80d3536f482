import { type ReactNode, Suspense, useCallback, useState } from 'react'
import { llegadaPorEnlace } from '@/core/dominio/llegadaPorEnlace.ts'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

const EntrarPorEnlace = cargaPerezosa(() => import('@/core/sesion/EntrarPorEnlace.tsx'))
const FaltaUnEnlace = cargaPerezosa(() => import('@/core/sesion/enlace/FaltaUnEnlace.tsx'))

/** Keeps the page back while a link in a mail has brought keys to an account that nobody has accepted yet. */
export function PuertaDeEnlaces({ children }: { readonly children: ReactNode }) {
  const [llegada, setLlegada] = useState(llegadaPorEnlace)
  const seguir = useCallback(() => setLlegada(llegadaPorEnlace()), [])
  if (llegada?.tipo !== 'conLlaves' && llegada?.tipo !== 'aMedias') return children
  return (
    <Suspense fallback={<PaginaCargando />}>
      {llegada.tipo === 'conLlaves' ? (
        <EntrarPorEnlace llaves={llegada} alTerminar={seguir} />
      ) : (
        <FaltaUnEnlace alTerminar={seguir} />
      )}
    </Suspense>
  )
}
