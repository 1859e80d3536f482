import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { ThemeProvider } from 'next-themes'
import { BrowserRouter } from 'react-router'
import { CaraDeApp } from '@/app/CaraDeApp.tsx'
import { PuertaDeEnlaces } from '@/app/PuertaDeEnlaces.tsx'
import { RutasApp } from '@/app/rutas/RutasApp.tsx'
import { AvisoNuevaVersion } from '@/app/trabajador/AvisoNuevaVersion.tsx'
import { AvisosDeLaCaja } from '@/app/trabajador/AvisosDeLaCaja.tsx'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'
import { isNative } from '@/core/movil/appMovil.ts'
import { LimiteErrorRuta } from '@/core/pantalla/LimiteErrorRuta.tsx'
import { AnfitrionAvisos } from '@/ui/avisos.tsx'
import { AnfitrionConfirmacion } from '@/ui/confirmar.tsx'

const datos = new QueryClient({
  defaultOptions: {
    queries: {
      // Asked for also without network: many readings then answer with the device's copy, and the others fail at once and say so.
      networkMode: 'always',
      // Off by itself in that mode: what was read before the cut would stay.
      refetchOnReconnect: true,
    },
  },
})
// Reads again, when the network is back, what failed for want of it: the screens would go on showing a failure.
alVolverLaRed(
  () => void datos.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' }),
)

/** What stands around every screen. The messages and the notice of a new version outlive a screen that fails. */
export function RaizApp() {
  return (
    <ThemeProvider
      attribute="class"
      defaultTheme="light"
      enableSystem={false}
      // Otherwise buttons fade after the page behind them, and their words cannot be read meanwhile.
      disableTransitionOnChange
      // The stylesheet sets `color-scheme` itself, since a site's own theme may differ.
      enableColorScheme={false}
      // index.html reads this key too, before anything is painted.
      storageKey="tavrix-theme"
      forcedTheme={isNative ? 'light' : undefined}
    >
      <QueryClientProvider client={datos}>
        <AnfitrionAvisos />
        <AnfitrionConfirmacion />
        <AvisoNuevaVersion />
        <AvisosDeLaCaja />
        <BrowserRouter>
          <LimiteErrorRuta>
            <PuertaDeEnlaces>
              <CaraDeApp>
                <RutasApp />
              </CaraDeApp>
            </PuertaDeEnlaces>
          </LimiteErrorRuta>
        </BrowserRouter>
      </QueryClientProvider>
    </ThemeProvider>
  )
}
