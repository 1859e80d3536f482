import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render } from '@testing-library/react'
import type { ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { TenantProvider } from '@/core/empresa/TenantProvider.tsx'
import { AuthProvider } from '@/core/sesion/AuthProvider.tsx'
import { BranchProvider } from '@/core/sucursal/BranchProvider.tsx'

/** Opens a restaurant's page at this path, with the providers around it that every page has. */
export function abrirPagina(ruta: string, contenido: ReactNode) {
  return render(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter initialEntries={[ruta]}>
        <AuthProvider>
          <TenantProvider>
            <BranchProvider>{contenido}</BranchProvider>
          </TenantProvider>
        </AuthProvider>
      </MemoryRouter>
    </QueryClientProvider>,
  )
}
