import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { ThemeProvider } from 'next-themes'
import { BrowserRouter } from 'react-router'
import { CLAVE_COLOR } from '@/app/aplicarColorGuardado.ts'
import { CaraDeApp } from '@/app/CaraDeApp.tsx'
import { RutasApp } from '@/app/rutas/RutasApp.tsx'
import { AvisoNuevaVersion } from '@/app/trabajador/AvisoNuevaVersion.tsx'
import { isNative } from '@/core/movil/appMovil.ts'
import { LimiteErrorRuta } from '@/core/pantalla/LimiteErrorRuta.tsx'
import { AnfitrionAvisos } from '@/ui/avisos.tsx'
import { AnfitrionConfirmacion } from '@/ui/confirmar.tsx'

const datos = new QueryClient()

/** What stands around every screen. The messages and the notice of a new version outlive a screen that fails. */
export function RaizApp() {
  return (
    <ThemeProvider
      attribute="class"
      defaultTheme="light"
      enableSystem={false}
      // The stylesheet does it, and a site's own theme may differ.
      enableColorScheme={false}
      storageKey={CLAVE_COLOR}
      forcedTheme={isNative ? 'light' : undefined}
    >
      <QueryClientProvider client={datos}>
        <AnfitrionAvisos />
        <AnfitrionConfirmacion />
        <AvisoNuevaVersion />
        <BrowserRouter>
          <LimiteErrorRuta>
            <CaraDeApp>
              <RutasApp />
            </CaraDeApp>
          </LimiteErrorRuta>
        </BrowserRouter>
      </QueryClientProvider>
    </ThemeProvider>
  )
}
