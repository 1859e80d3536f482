import { type ReactNode, Suspense, useCallback, useState } from 'react'
import { llegadaPorEnlace } from '@/core/dominio/llegadaPorEnlace.ts'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

const EntrarPorEnlace = cargaPerezosa(() => import('@/core/sesion/EntrarPorEnlace.tsx'))

/** Keeps the page back while a link in a mail has brought keys to an account that nobody has accepted yet. */
export function PuertaDeEnlaces({ children }: { readonly children: ReactNode }) {
  const [llegada, setLlegada] = useState(llegadaPorEnlace)
  const seguir = useCallback(() => setLlegada(llegadaPorEnlace()), [])
  if (llegada?.tipo !== 'conLlaves') return children
  return (
    <Suspense fallback={<PaginaCargando />}>
      <EntrarPorEnlace llaves={llegada} alTerminar={seguir} />
    </Suspense>
  )
}
