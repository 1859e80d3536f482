// What this tab alone knows, until it is closed. Where its storage is full or closed it forgets at once, and whoever asks goes on.

export function recordadoEnPestana(clave: string): string | null {
  try {
    return sessionStorage.getItem(clave)
  } catch {
    return null
  }
}

/** A null removes the value. */
export function recordarEnPestana(clave: string, valor: string | null): void {
  try {
    if (valor === null) sessionStorage.removeItem(clave)
    else sessionStorage.setItem(clave, valor)
  } catch {}
}
