import { hayPrimeraVista } from '@/core/sitio/paginaServida.ts'

/**
 * The page's own code did not arrive, so the card of a failing screen is made by hand here: its component lies in
 * the code that is missing.
 */
export function mostrarProblemaAlAbrir(elemento: HTMLElement, causa: unknown): void {
  console.error('[App] error al abrir la página', causa)
  // The platform's own pages can be read, and their links followed, without the code.
  if (elemento.childElementCount > 0) return
  const aviso = document.createElement('div')
  aviso.role = 'alert'
  // A restaurant's page can be read too, but nothing can be ordered from it.
  aviso.className = hayPrimeraVista()
    ? 'fixed inset-x-3 bottom-20 z-50 mx-auto grid max-w-sm justify-items-center gap-3 rounded-xl border bg-card p-5 text-center text-card-foreground shadow-lg'
    : 'grid min-h-dvh place-content-center justify-items-center gap-4 p-6 text-center'
  aviso.innerHTML = `
    <h1 class="font-semibold text-xl">Esta pantalla tuvo un problema</h1>
    <p class="max-w-md text-muted-foreground">Revisa tu conexión a internet y recarga la página.</p>
    <button type="button" class="h-11 rounded-lg bg-primary px-4 font-medium text-primary-foreground text-sm">
      Recargar
    </button>`
  aviso.querySelector('button')?.addEventListener('click', () => window.location.reload())
  document.body.append(aviso)
}
