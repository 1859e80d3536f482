/*
 * Gives tests of the menu the surroundings its components need and a way to read the notices they
 * raise. One helper renders content inside a query client and a branch context, the other replaces
 * both tones of avisar with spies.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render } from '@testing-library/react'
import type { ReactNode } from 'react'
import { vi } from 'vitest'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { ContextoSucursal } from '@/core/sucursal/useBranch.ts'
import { avisar } from '@/ui/avisos.tsx'

const centro: Sucursal = {
  id: 'centro',
  name: 'Centro',
  slug: 'centro',
  timezone: null,
  is_active: true,
  whatsapp: null,
  address: null,
  phone: null,
  lat: null,
  lng: null,
}

/** Shows a part of the menu's administration to somebody who works in the branch "Centro". */
export function mostrar(contenido: ReactNode) {
  // Each call makes a new QueryClient, so what one test has read is not cached for the next.
  return render(
    <QueryClientProvider client={new QueryClient()}>
      <ContextoSucursal
        value={{
          branches: [centro],
          cerradas: [],
          currentBranch: centro,
          currentBranchId: centro.id,
          servicio: null,
          setCurrentBranch: () => {},
          recargarSucursales: async () => {},
          loading: false,
        }}
      >
        {contenido}
      </ContextoSucursal>
    </QueryClientProvider>,
  )
}

/** What people are told from now on, each message with its explanation. */
export function escucharAvisos(): string[] {
  // The spies go on filling this array after it is returned, so ask for it before the action under
  // test.
  const dichos: string[] = []
  for (const tono of ['exito', 'error'] as const) {
    vi.spyOn(avisar, tono).mockImplementation((titulo, mas) => {
      // "Error" with the description "Ya no existe." becomes "Error: Ya no existe."; without a
      // description the title stands alone.
      dichos.push([titulo, mas?.descripcion].filter(Boolean).join(': '))
    })
  }
  return dichos
}
