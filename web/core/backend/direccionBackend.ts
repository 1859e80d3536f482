/** Key that every browser sends; it opens nothing that the public may not see. */
export const CLAVE_PUBLICABLE: string = import.meta.env.VITE_SUPABASE_PUBLISHABLE_KEY ?? ''

/** Where the backend answers: the address of the build, or else the server that served this page. */
export function direccionBackend(): string {
  // Where the server draws a page there is no location: nothing is asked there, but the library wants an address.
  const deLaPagina = globalThis.location?.origin ?? 'http://localhost'
  const direccion: string = import.meta.env.VITE_SUPABASE_URL || deLaPagina
  return direccion.replace(/\/+$/, '')
}

/**
 * Where the backend client keeps the session in local storage. Read from there directly, a session can be
 * restored without network, and a sign-out removes it without waiting for anybody.
 */
export function claveSesionBackend(): string | null {
  const direccion = direccionBackend()
  if (!URL.canParse(direccion)) return null
  return `sb-${new URL(direccion).hostname.split('.')[0]}-auth-token`
}
