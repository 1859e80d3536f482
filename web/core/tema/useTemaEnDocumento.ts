import { useLayoutEffect } from 'react'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import { ponerTemaEnDocumento } from '@/core/tema/temasDelDocumento.ts'

/** The whole page wears the theme while the component is on it; of several, the one that came last. */
export function useTemaEnDocumento(tema: TemaSitio | null | undefined): void {
  const texto = tema ? JSON.stringify(tema) : null
  useLayoutEffect(() => (texto === null ? undefined : ponerTemaEnDocumento(texto)), [texto])
}
