/*
 * Chooses by path and site which of three programs to show. The console's path is tested first and
 * so wins on whichever site it is opened; the platform's site comes next, and the restaurant gets
 * the rest.
 */
import { type ReactNode, Suspense, useEffect } from 'react'
import { useLocation } from 'react-router'
import { cargarFuentesSitio } from '@/app/cargarFuentesSitio.ts'
import { esRutaDeApp } from '@/core/dominio/esRutaDeApp.ts'
import { esSitioPlataforma } from '@/core/dominio/esSitioPlataforma.ts'
import { cargaPerezosa } from '@/core/pantalla/cargaPerezosa.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'
import { ignorarDobleToque } from '@/ui/ignorarDobleToque.ts'

/**
 * Loaded only when rendered, so a restaurant's visitors do not download either of them.
 */
const PlataformaApp = cargaPerezosa(() => import('@/platform/PlataformaApp.tsx'))
const SitioTavrix = cargaPerezosa(() => import('@/platform/SitioTavrix.tsx'))

/** One program, three faces: the operator's console, the platform's own site, and the restaurant in `children`. */
export function CaraDeApp({ children }: { readonly children: ReactNode }) {
  const { pathname } = useLocation()
  // Matches '/plataforma' and '/plataforma/x', but not '/plataformas'.
  if (/^\/plataforma(\/|$)/.test(pathname)) {
    return (
      <Suspense fallback={<PaginaCargando />}>
        <PlataformaApp />
      </Suspense>
    )
  }
  if (esSitioPlataforma() && !esRutaDeApp(pathname)) {
    return (
      <Suspense fallback={<PaginaCargando />}>
        <SitioTavrix />
      </Suspense>
    )
  }
  return <CaraDelRestaurante deTrabajo={esRutaDeApp(pathname)}>{children}</CaraDelRestaurante>
}

interface CaraDelRestauranteProps {
  /** The staff's screens have fonts of their own, which the device keeps. */
  readonly deTrabajo: boolean
  readonly children: ReactNode
}

function CaraDelRestaurante({ deTrabajo, children }: CaraDelRestauranteProps) {
  useEffect(ignorarDobleToque, [])
  // Runs again when `deTrabajo` changes, so going from a staff screen to the site still loads its
  // fonts.
  useEffect(() => {
    if (!deTrabajo) cargarFuentesSitio()
  }, [deTrabajo])
  return children
}
