/** Nothing to say is said with these. */
const SIN_CONTENIDO: ReadonlySet<number> = new Set([201, 204])

/**
 * Whether the backend itself has answered. A gateway that has lost it says 200 or 404 with nothing, a hotel's network
 * shows a page of its own: taken for an answer, the one would count as done and the other as refused what never arrived.
 *
 * The backend speaks JSON, and names each of its rechazals with a code.
 */
export function esDelBackend(respuesta: Response, cuerpo: ArrayBuffer, metodo = 'GET'): boolean {
  const { status, headers } = respuesta
  // Only counts are asked for without the rows.
  if (metodo === 'HEAD') return headers.has('content-range')
  if (cuerpo.byteLength === 0) return SIN_CONTENIDO.has(status)
  const rechaza = status >= 400 && status < 500
  return hablaJson(respuesta) && (!rechaza || tieneCodigo(cuerpo))
}

export function hablaJson({ headers }: Response): boolean {
  return headers.get('content-type')?.includes('json') === true
}

function tieneCodigo(cuerpo: ArrayBuffer): boolean {
  try {
    const { code, error_code } = JSON.parse(new TextDecoder().decode(cuerpo)) ?? {}
    return Boolean(code ?? error_code)
  } catch {
    return false
  }
}
