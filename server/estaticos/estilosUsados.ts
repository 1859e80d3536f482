/** Rules of a stylesheet in their order, each with the classes that its selectors ask for. */
type Regla =
  | { readonly tipo: 'grupo'; readonly cabeza: string; readonly reglas: readonly Regla[] }
  | { readonly tipo: 'estilo'; readonly selectores: readonly Selector[]; readonly cuerpo: string }
  /** Counts where another rule names it so. */
  | { readonly tipo: 'nombrada'; readonly nombre: string; readonly texto: string }
  | { readonly tipo: 'fija'; readonly texto: string }

interface Selector {
  readonly texto: string
  /** Without all of them on the page it finds nothing there. */
  readonly clases: readonly string[]
}

/** Reads a stylesheet once for all pages that take their part of it. */
export function leerHoja(css: string): readonly Regla[] {
  const reglas: Regla[] = []
  let desde = 0
  for (let i = 0; i < css.length; i++) {
    const letra = css[i]
    if (css.startsWith('/*', i)) {
      i = css.indexOf('*/', i) + 1
      desde = i + 1
    } else if (letra === '\\') {
      i++
    } else if (letra === '"' || letra === "'") {
      i = finDeTexto(css, i)
    } else if (letra === ';') {
      reglas.push({ tipo: 'fija', texto: css.slice(desde, i + 1) })
      desde = i + 1
    } else if (letra === '{') {
      const fin = finDeBloque(css, i)
      reglas.push(leerRegla(css.slice(desde, i).trim(), css.slice(i + 1, fin)))
      i = fin
      desde = fin + 1
    }
  }
  return reglas
}

function leerRegla(cabeza: string, cuerpo: string): Regla {
  if (/^@(media|supports|layer|container)\b/.test(cabeza)) {
    return { tipo: 'grupo', cabeza, reglas: leerHoja(cuerpo) }
  }
  const texto = `${cabeza}{${cuerpo}}`
  const [, clase, nombre] = /^@(keyframes|property)\s+(\S+)/.exec(cabeza) ?? []
  if (nombre) return { tipo: 'nombrada', nombre: clase === 'property' ? `var(${nombre}` : nombre, texto }
  if (cabeza.startsWith('@')) return { tipo: 'fija', texto }
  return {
    tipo: 'estilo',
    selectores: separar(cabeza).map((texto) => ({ texto, clases: clasesDe(texto) })),
    cuerpo,
  }
}

/** What `html` needs of a stylesheet: the rules that its classes or its elements may meet. */
export function estilosUsados(hoja: readonly Regla[], html: string): string {
  const clases = new Set(
    [...html.matchAll(/\sclass="([^"]*)"/g)].flatMap(([, lista = '']) => sinEntidades(lista).split(/\s+/)),
  )
  const nombradas: { readonly nombre: string; readonly texto: string }[] = []
  const escribir = (reglas: readonly Regla[]): string => reglas.map(una).join('')
  const una = (regla: Regla): string => {
    switch (regla.tipo) {
      case 'grupo': {
        const dentro = escribir(regla.reglas)
        // An empty layer still has its place in the order of layers.
        return dentro || regla.cabeza.startsWith('@layer') ? `${regla.cabeza}{${dentro}}` : ''
      }
      case 'estilo': {
        const hallados = regla.selectores.filter((selector) =>
          selector.clases.every((una) => clases.has(una)),
        )
        return hallados.length > 0 ? `${hallados.map(({ texto }) => texto).join()}{${regla.cuerpo}}` : ''
      }
      case 'nombrada':
        nombradas.push(regla)
        return ''
      case 'fija':
        return regla.texto
    }
  }
  const estilos = escribir(hoja)
  return nombradas.reduce(
    (todo, { nombre, texto }) => (estilos.includes(nombre) ? todo + texto : todo),
    estilos,
  )
}

/** The parts of a list, at the commas that lie in no parentheses. */
function separar(lista: string): string[] {
  const partes: string[] = []
  let desde = 0
  for (let i = 0; i < lista.length; i++) {
    if (lista[i] === '\\') i++
    else if (lista[i] === '(' || lista[i] === '[') i = finDeParentesis(lista, i)
    else if (lista[i] === ',') {
      partes.push(lista.slice(desde, i))
      desde = i + 1
    }
  }
  return [...partes, lista.slice(desde)]
}

/** The classes that must all be on a page. What a selector rules out, or names as one of several, need not be. */
function clasesDe(selector: string): string[] {
  const clases: string[] = []
  for (let i = 0; i < selector.length; i++) {
    const letra = selector[i]
    if (letra === '\\') i++
    else if (letra === '(' || letra === '[') {
      const fin = finDeParentesis(selector, i)
      const partes = separar(selector.slice(i + 1, fin))
      if (/:(where|is)$/.test(selector.slice(0, i)) && partes.length === 1)
        clases.push(...partes.flatMap(clasesDe))
      i = fin
    } else if (letra === '.') {
      const escrita = /^(?:\\[\da-f]{1,6}\s?|\\.|[\w-]|\P{ASCII})+/iu.exec(selector.slice(i + 1))?.[0] ?? ''
      clases.push(sinEscapes(escrita))
      i += escrita.length
    }
  }
  return clases
}

function finDeParentesis(texto: string, desde: number): number {
  let hondo = 0
  for (let i = desde; i < texto.length; i++) {
    const letra = texto[i] ?? ''
    if (letra === '\\') i++
    else if ('(['.includes(letra)) hondo++
    else if (')]'.includes(letra) && --hondo === 0) return i
  }
  return texto.length
}

const sinEscapes = (nombre: string) =>
  nombre.replace(/\\(?:([\da-f]{1,6})\s?|(.))/gi, (_, cifra, letra) =>
    cifra ? String.fromCodePoint(Number.parseInt(cifra, 16)) : letra,
  )

const entidades: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', '#x27': "'" }
const sinEntidades = (texto: string) =>
  texto.replace(/&(amp|lt|gt|quot|#x27);/g, (_, nombre) => entidades[nombre] ?? '')

function finDeBloque(css: string, desde: number): number {
  let hondo = 0
  for (let i = desde; i < css.length; i++) {
    const letra = css[i]
    if (letra === '"' || letra === "'") i = finDeTexto(css, i)
    else if (letra === '\\') i++
    else if (letra === '{') hondo++
    else if (letra === '}' && --hondo === 0) return i
  }
  return css.length
}

function finDeTexto(css: string, desde: number): number {
  for (let i = desde + 1; i < css.length; i++) {
    if (css[i] === '\\') i++
    else if (css[i] === css[desde]) return i
  }
  return css.length
}
