import { type ReactNode, Suspense, useCallback, useState } from 'react'
import { esRutaDeApp } from '@/core/dominio/esRutaDeApp.ts'
import { type Llegada, llegadaPorEnlace } from '@/core/dominio/llegadaPorEnlace.ts'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

const UsarEnlace = cargaPerezosa(() => import('@/core/sesion/enlace/UsarEnlace.tsx'))
const EntrarPorEnlace = cargaPerezosa(() => import('@/core/sesion/EntrarPorEnlace.tsx'))
const EnlaceUsado = cargaPerezosa(() => import('@/core/sesion/enlace/EnlaceUsado.tsx'))
const FaltaUnEnlace = cargaPerezosa(() => import('@/core/sesion/enlace/FaltaUnEnlace.tsx'))

/** Keeps the page back while a link in a mail has brought keys to an account that nobody has accepted yet. */
export function PuertaDeEnlaces({ children }: { readonly children: ReactNode }) {
  const [llegada, setLlegada] = useState(llegadaPorEnlace)
  const seguir = useCallback(() => setLlegada(llegadaPorEnlace()), [])
  const puerta = llegada && puertaDe(llegada, seguir)
  return puerta ? <Suspense fallback={<PaginaCargando />}>{puerta}</Suspense> : children
}

function puertaDe(llegada: Llegada, seguir: () => void): ReactNode {
  switch (llegada.tipo) {
    case 'sinUsar':
      return <UsarEnlace enlace={llegada} alTerminar={seguir} />
    case 'conLlaves':
      return <EntrarPorEnlace llaves={llegada} alTerminar={seguir} />
    case 'aMedias':
      return <FaltaUnEnlace alTerminar={seguir} />
    case 'fallida':
      // Where people sign in or ask for another link, the page itself tells of it.
      return esRutaDeApp(location.pathname) ? null : <EnlaceUsado alTerminar={seguir} />
    case 'abierta':
      return null
  }
}
