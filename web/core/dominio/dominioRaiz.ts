const DOMINIO_PROPIO = 'tavrix.mx'

/** The platform's own domain. Every restaurant's public address is a sub-domain of it. */
export function dominioRaiz(): string {
  return (import.meta.env.VITE_DOMINIO_RAIZ ?? '').trim().toLowerCase() || DOMINIO_PROPIO
}
