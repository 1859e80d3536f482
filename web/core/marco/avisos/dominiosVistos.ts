const CLAVE = 'dominios-vistos'
const MAXIMO = 20

/** Domains whose good news the administrator has already opened on this device. */
export function leerDominiosVistos(): string[] {
  try {
    const guardados: unknown = JSON.parse(localStorage.getItem(CLAVE) ?? '[]')
    return Array.isArray(guardados) ? guardados.filter((host) => typeof host === 'string') : []
  } catch {
    return []
  }
}

export function marcarDominiosVistos(hosts: readonly string[]): void {
  const vistos = [...new Set([...leerDominiosVistos(), ...hosts])]
  try {
    localStorage.setItem(CLAVE, JSON.stringify(vistos.slice(-MAXIMO)))
  } catch {
    // Without storage the news comes back at the next visit.
  }
}
