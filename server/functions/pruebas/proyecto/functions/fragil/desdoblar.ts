/** Unfolds a file to so many megabytes as it says. */
export function desdoblar(archivo: Uint8Array): number {
  const megas = Number(/\d+/.exec(new TextDecoder().decode(archivo)))
  return new Uint8Array(megas * 1_000_000).length / 1_000_000
}
