import '@/app/estilos.css'
import { mostrarProblemaAlAbrir } from '@/app/mostrarProblemaAlAbrir.ts'
import { esRutaDeApp } from '@/core/dominio/esRutaDeApp.ts'
import { esRutaDeRegistro } from '@/core/dominio/esRutaDeRegistro.ts'
import { esSitioPlataforma } from '@/core/dominio/esSitioPlataforma.ts'
import { llegadaPorEnlace } from '@/core/dominio/llegadaPorEnlace.ts'

const raiz = document.getElementById('root')
const conEstilos = ponerEstilos()
if (raiz) {
  arrancar(raiz).catch((causa: unknown) => conEstilos.then(() => mostrarProblemaAlAbrir(raiz, causa)))
}

/**
 * A page that came drawn has brought the styles that it needs. All others are put on it, in their old place, before
 * anything is drawn.
 */
async function ponerEstilos(): Promise<void> {
  const hoja = document.querySelector<HTMLLinkElement>('link[data-al-rato]')
  if (!hoja) return
  await new Promise((listo) => {
    hoja.onload = listo
    hoja.onerror = listo
    hoja.rel = 'stylesheet'
  })
}

/** Decides whose page this is before any of it is requested: the platform's own site never pays for the rest. */
async function arrancar(elemento: HTMLElement): Promise<void> {
  llevarAlSistema()
  const deApp = esRutaDeApp(window.location.pathname)
  if (!deApp && esSitioPlataforma()) {
    const { montarSitioTavrix } = await (esRutaDeRegistro(window.location.pathname)
      ? import('@/platform/montarRegistro.ts')
      : import('@/platform/montarSitioTavrix.tsx'))
    await conEstilos
    montarSitioTavrix(elemento)
    return
  }
  // A restaurant's own site is light or dark as it was designed, whatever its staff chose for their screens.
  if (!deApp) document.documentElement.dataset.site = 'consumer'
  // The page's fonts and colours are asked for first: behind the application they would arrive with it.
  const [, { montarApp }] = await Promise.all([vestirPagina(), import('@/app/montarApp.tsx'), conEstilos])
  montarApp(elemento)
}

/** The platform's own site knows no accounts: a link in a mail that ends there goes on to where people sign in. */
function llevarAlSistema(): void {
  const llegada = llegadaPorEnlace()
  if (!llegada || esRutaDeApp(window.location.pathname) || !esSitioPlataforma()) return
  const paraClaveNueva =
    llegada.tipo === 'sinUsar'
      ? llegada.clase === 'recovery'
      : llegada.tipo === 'conLlaves' && llegada.paraClaveNueva
  window.history.replaceState(null, '', paraClaveNueva ? '/restablecer' : '/pos')
}

/** Puts the restaurant's colours on the page while the application is still on its way. */
async function vestirPagina(): Promise<void> {
  const [{ aplicarTemaDeArranque }, { initNativeApp }] = await Promise.all([
    import('@/core/tema/temaDeArranque.ts'),
    import('@/core/movil/appMovil.ts'),
  ])
  void initNativeApp()
  aplicarTemaDeArranque()
}
