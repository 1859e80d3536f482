/** What to store about a public file: its path at the backend, which stays true whatever address leads there. */
export function referenciaDeArchivo(cubo: string, ruta: string): string {
  return `/storage/v1/object/public/${cubo}/${encodeURI(ruta)}`
}

/** Where the page finds a stored picture. It needs an address in front only where the page comes from elsewhere. */
export function urlArchivo(referencia: string): string {
  if (!referencia.startsWith('/storage/v1/')) return referencia
  return (import.meta.env.VITE_SUPABASE_URL ?? '').replace(/\/+$/, '') + referencia
}
