import { useLayoutEffect } from 'react'
import { AuthProvider } from '@/core/sesion/AuthProvider.tsx'
import { aplicarMarcaEmpresa } from '@/core/tema/aplicarMarcaEmpresa.ts'
import { GuardiaPlataforma } from '@/platform/console/GuardiaPlataforma.tsx'

/** The console of the platform's own people, over all restaurants. */
export default function PlataformaApp() {
  useLayoutEffect(() => {
    // Whoever comes from a restaurant's screen would bring its colours along.
    aplicarMarcaEmpresa(null)
    document.title = 'Plataforma | Tavrix'
  }, [])
  return (
    <AuthProvider>
      <GuardiaPlataforma />
    </AuthProvider>
  )
}
