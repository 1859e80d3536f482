import type { ReactNode } from 'react'
import { useLocation } from 'react-router'
import { LimiteErrorPantalla } from '@/core/pantalla/LimiteErrorPantalla.tsx'

export function LimiteErrorRuta({ children }: { children: ReactNode }) {
  return <LimiteErrorPantalla ruta={useLocation().pathname}>{children}</LimiteErrorPantalla>
}
