import { type ReactNode, useEffect } from 'react'
import { useLocation } from 'react-router'
import { esRutaDeApp } from '@/core/dominio/esRutaDeApp.ts'

/** Hands the application's paths back to it: only a new document loads its code. */
export function GuardiaRutaApp({ children }: { readonly children: ReactNode }) {
  const deApp = esRutaDeApp(useLocation().pathname)
  useEffect(() => {
    if (deApp) window.location.reload()
  }, [deApp])
  return deApp ? <div /> : children
}
