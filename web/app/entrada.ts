import '@/app/estilos.css'
import { aplicarColorGuardado } from '@/app/aplicarColorGuardado.ts'
import { mostrarProblemaAlAbrir } from '@/app/mostrarProblemaAlAbrir.ts'
import { esRutaDeApp } from '@/core/dominio/esRutaDeApp.ts'
import { esSitioPlataforma } from '@/core/dominio/esSitioPlataforma.ts'

const raiz = document.getElementById('root')
if (raiz) arrancar(raiz).catch((causa: unknown) => mostrarProblemaAlAbrir(raiz, causa))

/** Decides whose page this is before any of it is requested: the platform's own site never pays for the rest. */
async function arrancar(elemento: HTMLElement): Promise<void> {
  if (esSitioPlataforma() && !esRutaDeApp(window.location.pathname)) {
    const { montarSitioTavrix } = await import('@/platform/montarSitioTavrix.tsx')
    montarSitioTavrix(elemento)
    return
  }
  aplicarColorGuardado()
  const [{ montarApp }, { aplicarTemaDeArranque }, { initNativeApp }] = await Promise.all([
    import('@/app/montarApp.tsx'),
    import('@/core/tema/temaDeArranque.ts'),
    import('@/core/movil/appMovil.ts'),
  ])
  void initNativeApp()
  // Before the first drawing, so that a restaurant's colours do not flash.
  aplicarTemaDeArranque()
  montarApp(elemento)
}
