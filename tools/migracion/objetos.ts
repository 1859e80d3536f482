import { type Derecho, leerDerechos, nombres } from './derechos.ts'
import { partir, type Sentencia } from './sentencias.ts'

/** Something that is replaced as a whole: its definition stands in `supabase/schemas`, and a migration repeats it. */
export interface Objeto {
  readonly clase: 'function' | 'view' | 'policy' | 'trigger'
  /** As `drop` wants it: `public.cobrar`, or `personal_lee on public.orders`. */
  readonly nombre: string
  /** What the database makes of it, and how it was written. */
  readonly definicion: string
  readonly texto: string
}

export interface Objetos {
  readonly piezas: Map<string, Objeto>
  /** Who may do what with each table, view and function: the grants and revokes in their order, one for each object. */
  readonly derechos: Map<string, readonly Derecho[]>
}

export const sinObjetos = (): Objetos => ({ piezas: new Map(), derechos: new Map() })

/**
 * Follows a script through its definitions, drops and rights, as far as the schemas describe them. Gives the statements
 * that are about something else: tables, columns, indexes, data.
 */
export function seguir({ piezas, derechos }: Objetos, guion: string): Sentencia[] {
  const ajenas: Sentencia[] = []
  for (const sentencia of partir(guion)) {
    const objeto = leerObjeto(sentencia)
    if (objeto) {
      piezas.set(`${objeto.clase} ${objeto.nombre}`, objeto)
      continue
    }
    const suelta =
      /^drop (function|view|policy|trigger|table) (?:if exists )?(.+?)(?: cascade| restrict)?$/i.exec(
        sentencia.esencia,
      )
    if (suelta) {
      const clase = suelta[1]?.toLowerCase()
      for (const nombre of nombres(suelta[2] ?? '')) {
        piezas.delete(`${clase} ${nombre}`)
        if (clase === 'policy' || clase === 'trigger') continue
        derechos.delete(nombre)
        for (const [llave, pieza] of piezas) if (pieza.nombre.endsWith(` on ${nombre}`)) piezas.delete(llave)
      }
      if (clase !== 'table') continue
    }
    const suyos = leerDerechos(sentencia.esencia)
    for (const [nombre, derecho] of suyos) derechos.set(nombre, [...(derechos.get(nombre) ?? []), derecho])
    if (suyos.length === 0) ajenas.push(sentencia)
  }
  return ajenas
}

function leerObjeto({ texto, esencia }: Sentencia): Objeto | null {
  const definicion = esencia.replace(/^create or replace /i, 'create ')
  const entera = /^create (function|view) ([\w.]+)/i.exec(definicion)
  if (entera) {
    return { clase: entera[1]?.toLowerCase() as Objeto['clase'], nombre: entera[2] ?? '', definicion, texto }
  }
  const deTabla = /^create (?:(policy) (\w+)|(?:constraint )?(trigger) (\w+) .*?) on ([\w.]+)/i.exec(
    definicion,
  )
  if (!deTabla) return null
  const [, politica, suNombre, , disparador, tabla] = deTabla
  const clase = politica ? 'policy' : 'trigger'
  return { clase, nombre: `${suNombre ?? disparador} on ${tabla}`, definicion, texto }
}
