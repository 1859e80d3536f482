// What this device alone knows. Where its storage is full or closed, the page remembers it for as long as it is open.

const soloEnPagina = new Map<string, string | null>()

// Another tab could store a value after all: it is newer than what this page remembers.
globalThis.window?.addEventListener('storage', ({ key }) => {
  if (key === null) soloEnPagina.clear()
  else soloEnPagina.delete(key)
})

export function recordado(clave: string): string | null {
  const enPagina = soloEnPagina.get(clave)
  if (enPagina !== undefined) return enPagina
  try {
    return localStorage.getItem(clave)
  } catch {
    return null
  }
}

/** The keys that begin so, in no order. */
export function clavesRecordadas(comienzo: string): string[] {
  const enPagina = [...soloEnPagina].filter(([, valor]) => valor !== null).map(([clave]) => clave)
  let guardadas: readonly string[] = []
  try {
    guardadas = Object.keys(localStorage)
  } catch {
    // Closed to this page: there is nothing but what the page remembers.
  }
  return [...new Set([...enPagina, ...guardadas])].filter((clave) => clave.startsWith(comienzo))
}

/** What was written as JSON; null also where it cannot be read any more. */
export function recordadoJson(clave: string): unknown {
  try {
    return JSON.parse(recordado(clave) ?? 'null')
  } catch {
    return null
  }
}

/** A null removes the value. */
export function recordar(clave: string, valor: string | null): void {
  try {
    if (valor === null) localStorage.removeItem(clave)
    else localStorage.setItem(clave, valor)
    soloEnPagina.delete(clave)
  } catch {
    soloEnPagina.set(clave, valor)
  }
}
