import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'

/** Gives a private draft file an address that the browser may open for a while. */
export type ResolverImagen = (ruta: string) => string | null | undefined

/** The storage path of a picture that is still private, written `archivo:<path>`. */
export function rutaDeRefArchivo(referencia: string | null | undefined): string | null {
  const ruta = /^archivo:(.*)$/is.exec(referencia?.trim() ?? '')?.[1]
  return ruta?.trim().replace(/^\/+/, '') || null
}

/** The address of a picture named in a design, or null when it names none that may be shown. */
export function resolverImagenSitio(referencia: unknown, resolver?: ResolverImagen): string | null {
  if (typeof referencia !== 'string') return null
  const texto = referencia.trim()
  if (/^archivo:/i.test(texto)) {
    const ruta = rutaDeRefArchivo(texto)
    return (ruta && resolver?.(ruta)?.trim()) || null
  }
  // Two slashes would name another host.
  return /^(https?:\/\/|data:image\/|\/(?!\/))/i.test(texto) ? urlArchivo(texto) : null
}
