/** Writes the address under which search engines keep the page. */
export function fijarCanonica(direccion: string): void {
  let enlace = document.head.querySelector<HTMLLinkElement>('link[rel="canonical"]')
  if (!enlace) {
    enlace = document.createElement('link')
    enlace.rel = 'canonical'
    document.head.append(enlace)
  }
  enlace.href = direccion
}
