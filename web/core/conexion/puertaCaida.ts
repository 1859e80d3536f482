/** What a gateway answers in the backend's place when it cannot reach it: as good as no answer. */
const PUERTA_CAIDA: ReadonlySet<number> = new Set([502, 503, 504])

export function esPuertaCaida(estadoHttp: number): boolean {
  return PUERTA_CAIDA.has(estadoHttp)
}
