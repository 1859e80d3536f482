export const CLAVE_COLOR = 'tavrix-theme'

/** The page waits in the dark for whoever works in the dark; the theme provider takes over once it stands. */
export function aplicarColorGuardado(): void {
  try {
    document.documentElement.classList.toggle('dark', localStorage.getItem(CLAVE_COLOR) === 'dark')
  } catch {
    // Without storage nobody has chosen a theme.
  }
}
