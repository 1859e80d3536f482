/**
 * Origins are compared as parsed, never as text: "https://caja.example.evil.example" begins like a restaurant's.
 * Files and other schemes without a host have no origin that could be the same.
 */
export function mismoOrigen(url: string, origen: string | null | undefined): boolean {
  if (!origen) return false
  const uno = URL.parse(url)?.origin
  return uno !== undefined && uno !== 'null' && uno === URL.parse(origen)?.origin
}
