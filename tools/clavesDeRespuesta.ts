/** A token, or what stands between two parentheses. */
type Nodo = string | readonly Nodo[]

/** A refusal reaches the client as an error. */
const SIN_RESPUESTA = new Set<Nodo | undefined>(['null', 'privado.rechazar'])
/** What comes after a whole value. */
const FINALES = new Set<Nodo | undefined>([undefined, ';', 'from', 'where', 'into', 'when', 'else', 'end'])

const fichas = /--[^\n]*|\/\*[\s\S]*?\*\/|'(?:[^']|'')*'|\|\||[(),;]|[^\s'(),;|]+/g

/**
 * Tells from the text of functions which keys the objects have that they answer with: the database itself says no more of
 * them than "json". `fuentes` has each function's text by its full name.
 */
export function clavesDeRespuesta(
  fuentes: ReadonlyMap<string, string>,
  funcion: string,
): readonly (readonly string[])[] | undefined {
  const cuerpo = leerNodos(
    [...(fuentes.get(funcion) ?? '').matchAll(fichas)].map(([ficha]) => ficha).reverse(),
  )
  // A query has one answer, a program one for each way out.
  const salidas = cuerpo.includes('begin')
    ? cuerpo.flatMap((nodo, i) => (nodo === 'return' && !SIN_RESPUESTA.has(cuerpo[i + 1]) ? [i + 1] : []))
    : [cuerpo.indexOf('select') + 1]
  const respuestas = salidas.map((lugar) => leerObjetos(cuerpo, lugar))
  return respuestas.length > 0 && respuestas.every((una) => una !== undefined) ? respuestas : undefined

  /** Objects that are joined by "||"; undefined where something else stands there. */
  function leerObjetos(nodos: readonly Nodo[], desde: number): string[] | undefined {
    const claves: string[] = []
    for (let lugar = desde; ; lugar++) {
      const [nodo, argumentos] = [nodos[lugar], nodos[lugar + 1]]
      const fin = nodo === 'case' ? nodos.indexOf('end', lugar) : -1
      const esLlamada = typeof nodo === 'string' && typeof argumentos === 'object'
      const suyas =
        fin >= 0 ? leerCaso(nodos, lugar, fin) : esLlamada ? leerLlamada(nodo, argumentos) : leerValor(nodo)
      if (!suyas) return undefined
      claves.push(...suyas)
      lugar = fin >= 0 ? fin + 1 : lugar + (esLlamada ? 2 : 1)
      if (nodos[lugar] === '-') lugar += 2
      if (nodos[lugar] === '||') continue
      return FINALES.has(nodos[lugar]) ? claves : undefined
    }
  }

  /** All keys that there are in one case or another. */
  function leerCaso(nodos: readonly Nodo[], desde: number, fin: number): string[] | undefined {
    if (nodos.slice(desde + 1, fin).includes('case')) return undefined
    const valores = nodos.flatMap((nodo, i) =>
      i > desde && i < fin && (nodo === 'then' || nodo === 'else') && !SIN_RESPUESTA.has(nodos[i + 1])
        ? [i + 1]
        : [],
    )
    const casos = valores.map((lugar) => leerObjetos(nodos, lugar))
    return casos.length > 0 && casos.every((una) => una !== undefined)
      ? [...new Set(casos.flat())]
      : undefined
  }

  function leerLlamada(nombre: string, argumentos: readonly Nodo[]): string[] | undefined {
    // One that goes on by itself has no other keys.
    if (nombre === funcion) return []
    if (nombre.startsWith('privado.')) return clavesDeRespuesta(fuentes, nombre)?.flat()
    if (!/^jsonb?_build_object$/.test(nombre)) return undefined
    const comas = argumentos.flatMap((nodo, i) => (nodo === ',' ? [i] : []))
    const claves = [-1, ...comas].filter((_, i) => i % 2 === 0).map((coma) => argumentos[coma + 1])
    return claves.every((clave) => typeof clave === 'string' && clave.startsWith("'"))
      ? claves.map((clave) => String(clave).slice(1, -1))
      : undefined
  }

  function leerValor(nodo: Nodo | undefined): string[] | undefined {
    if (typeof nodo === 'object') return leerObjetos(nodo, nodo.indexOf('select') + 1)
    if (nodo?.startsWith("'{")) {
      try {
        return Object.keys(JSON.parse(nodo.slice(1, -1).replaceAll("''", "'")))
      } catch {
        // A list, or the beginning of a longer text.
        return undefined
      }
    }
    // A variable: what the function puts into it.
    const puesta = cuerpo.findIndex(
      (otro, i) => otro === nodo && cuerpo[i + 1] === '=' && /^jsonb?_build/.test(String(cuerpo[i + 2])),
    )
    if (puesta >= 0) return leerObjetos(cuerpo, puesta + 2)
    const hacia = cuerpo.findIndex((otro, i) => otro === 'into' && cuerpo[i + 1] === nodo)
    const consulta = cuerpo
      .slice(0, Math.max(hacia, 0))
      .findLastIndex((otro) => otro === 'select' || otro === 'returning')
    return consulta < 0 ? undefined : leerObjetos(cuerpo, consulta + 1)
  }
}

/** Takes tokens from the end of the list, up to the parenthesis that closes. */
function leerNodos(quedan: string[]): readonly Nodo[] {
  const nodos: Nodo[] = []
  for (let ficha = quedan.pop(); ficha !== undefined && ficha !== ')'; ficha = quedan.pop()) {
    if (/^(--|\/\*|::)/.test(ficha)) continue
    nodos.push(ficha === '(' ? leerNodos(quedan) : ficha)
  }
  return nodos
}
