export function esDominioTavrix(host: string, dominio: string): boolean {
  const [buscado, plataforma] = [host.toLowerCase(), dominio.toLowerCase()]
  return plataforma !== '' && (buscado === plataforma || buscado.endsWith(`.${plataforma}`))
}

/** Whether a restaurant's own domain leads to the platform's servers, given the addresses of both. */
export function apuntaATavrix(delDominio: readonly string[], deTavrix: readonly string[]): boolean {
  return delDominio.some((direccion) => deTavrix.includes(direccion))
}
