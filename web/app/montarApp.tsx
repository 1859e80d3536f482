import { createRoot } from 'react-dom/client'
import { RaizApp } from '@/app/RaizApp.tsx'

export function montarApp(elemento: HTMLElement): void {
  createRoot(elemento).render(<RaizApp />)
}
