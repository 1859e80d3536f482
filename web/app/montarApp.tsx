/*
 * Starts the application: history handling and translation tolerance are put in place and the
 * current path's screen is requested, all before React renders into the element.
 */
import { createRoot } from 'react-dom/client'
import { RaizApp } from '@/app/RaizApp.tsx'
import { precargarPantalla } from '@/app/rutas/precargarPantalla.ts'
import { atenderHistorial } from '@/ui/capas.ts'
import { convivirConTraduccion } from '@/ui/convivirConTraduccion.ts'

export function montarApp(elemento: HTMLElement): void {
  atenderHistorial()
  convivirConTraduccion()
  precargarPantalla(window.location.pathname)
  createRoot(elemento).render(<RaizApp />)
}
