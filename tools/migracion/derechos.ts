/** A grant or revoke on one table, view or function. */
export interface Derecho {
  readonly da: boolean
  /** Such as `select, update (status)`. */
  readonly que: string
  readonly sobre: string
  readonly quien: string
}

export const escribirDerecho = ({ da, que, sobre, quien }: Derecho): string =>
  `${da ? 'grant' : 'revoke'} ${que} on ${sobre} ${da ? 'to' : 'from'} ${quien};`

export function leerDerechos(esencia: string): [nombre: string, Derecho][] {
  const partes = /^(grant|revoke) (.+?) on (function |table )?(.+) (?:to|from) ([\w, ]+)$/i.exec(esencia)
  // Those on a whole schema are part of its foundations.
  if (!partes || /^(all \w+ in )?schema /i.test(partes[4] ?? '')) return []
  const [, verbo = '', que = '', clase = '', lista = '', quien = ''] = partes
  return nombres(lista).map((nombre) => [
    nombre,
    {
      da: verbo.toLowerCase() === 'grant',
      que,
      sobre: `${clase.toLowerCase() === 'function ' ? 'function ' : ''}${nombre}`,
      quien,
    },
  ])
}

/** The names of a list, without the arguments by which a function may be named. */
export function nombres(lista: string): string[] {
  return lista.replace(/\s*\([^)]*\)/g, '').split(/\s*,\s*/)
}

/** What has to be taken back before the rights `hay` are given; null when both lists come to the same. */
export function cambiosDeDerechos(habia: readonly Derecho[], hay: readonly Derecho[]): Derecho[] | null {
  const antes = sumar(habia)
  const despues = sumar(hay)
  const quitados = [...antes].filter(([llave]) => !despues.has(llave)).map(([, derecho]) => derecho)
  if (quitados.length === 0 && antes.size === despues.size) return null
  return quitados.map((derecho) => ({ ...derecho, da: !derecho.da }))
}

/** What is left of them in the end, one by one: a revoke either ends an earlier grant or takes away a default. */
function sumar(derechos: readonly Derecho[]): Map<string, Derecho> {
  const suma = new Map<string, Derecho>()
  for (const { da, que, sobre, quien } of derechos) {
    for (const persona of quien.split(/\s*,\s*/)) {
      for (const [, accion = '', columnas] of que.matchAll(/(\w+)(?: ?\(([^)]*)\))?/g)) {
        for (const columna of columnas?.split(/\s*,\s*/) ?? ['']) {
          const uno = { da, que: columna ? `${accion} (${columna})` : accion, sobre, quien: persona }
          const contrario = escribirDerecho({ ...uno, da: !da })
          const anteriores = [...suma].filter(
            ([llave, otro]) =>
              llave === contrario ||
              (!da &&
                !columna &&
                otro.da &&
                otro.quien === persona &&
                (accion === 'all' || otro.que.startsWith(`${accion} `))),
          )
          for (const [llave] of anteriores) suma.delete(llave)
          if (anteriores.length === 0) suma.set(escribirDerecho(uno), uno)
        }
      }
    }
  }
  return suma
}
