/** With these the backend answers when it has nothing to say. */
const SIN_CONTENIDO: ReadonlySet<number> = new Set([201, 204])

/**
 * Whether the backend itself has answered. A gateway that has lost it answers 200 or 404 with nothing, a hotel's
 * network shows a page of its own. Taken for the backend's answer, a 200 would count as done and a 404 as refused,
 * though nothing has arrived.
 *
 * The backend speaks JSON, and names each of its refusals with a code.
 */
export function esDelBackend(respuesta: Response, cuerpo: ArrayBuffer, metodo = 'GET'): boolean {
  const { status, headers } = respuesta
  // HEAD asks only for the number of rows, which the backend gives in this header.
  if (metodo === 'HEAD') return headers.has('content-range')
  if (cuerpo.byteLength === 0) return SIN_CONTENIDO.has(status)
  const rechaza = status >= 400 && status < 500
  return hablaJson(respuesta) && (!rechaza || tieneCodigo(cuerpo))
}

/** A hotel's sign-in page, say: neither files nor functions of the backend are ever pages. */
export function esPagina({ headers }: Response): boolean {
  return headers.get('content-type')?.includes('html') === true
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
