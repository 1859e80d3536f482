/**
 * The page's own code did not arrive, so the card of a failing screen is made by hand here: its component lies in
 * the code that is missing.
 */
export function mostrarProblemaAlAbrir(elemento: HTMLElement, causa: unknown): void {
  console.error('[App] error al abrir la página', causa)
  // A page that came drawn can be read, and its links followed, without the code.
  if (elemento.childElementCount > 0) return
  elemento.innerHTML = `
    <div role="alert" class="flex min-h-dvh flex-col items-center justify-center gap-4 p-6 text-center">
      <h1 class="font-semibold text-2xl">Esta pantalla tuvo un problema</h1>
      <p class="max-w-md text-muted-foreground">Revisa tu conexión a internet y recarga la página.</p>
      <button type="button" class="h-11 rounded-lg bg-primary px-4 font-medium text-primary-foreground text-sm">
        Recargar
      </button>
    </div>`
  elemento.querySelector('button')?.addEventListener('click', () => window.location.reload())
}
