/**
 * Where to go after signing in, out of an address that anybody may have written: the path and query on this
 * same site, or the start page.
 */
export function rutaSeguraMismoOrigen(
  destino: string | null | undefined,
  origen: string = globalThis.location?.origin ?? '',
): string {
  if (!destino || !URL.canParse(destino, origen)) return '/'
  const url = new URL(destino, origen)
  const ruta = url.pathname + url.search
  // A path that begins with two slashes is read as the name of another host once it stands alone.
  return url.origin === origen && !ruta.startsWith('//') ? ruta : '/'
}
