/** What a request asks to read, as typed trees. Names are as the caller wrote them; nothing is checked yet. */

/** A column, or a place inside its JSON. */
export interface Campo {
  readonly nombre: string
  readonly pasos: readonly PasoJson[]
}

export interface PasoJson {
  readonly clave: string | number
  /** `->>`: the value comes out as text. */
  readonly comoTexto: boolean
}

/** One level of the answer: the table asked for, or a relation embedded in it. */
export interface Lectura {
  readonly elementos: readonly Elemento[]
  readonly condiciones: readonly Condicion[]
  readonly orden: readonly Orden[]
  readonly limite: number | null
  readonly salto: number
}

export type Elemento =
  | { readonly tipo: 'todo' }
  | {
      readonly tipo: 'campo'
      readonly campo: Campo
      readonly alias: string | null
      readonly conversion: string | null
    }
  | Relacion

export interface Relacion {
  readonly tipo: 'relacion'
  readonly nombre: string
  readonly alias: string | null
  /** Tells several ways between two tables apart: a key's name, a column or a join table. */
  readonly pista: string | null
  /** Whether rows without a partner are left out. */
  readonly obligatoria: boolean
  /** Whether the relation's columns stand among those of the level above. */
  readonly esparcida: boolean
  readonly lectura: Lectura
}

export type Condicion =
  | {
      readonly tipo: 'grupo'
      readonly union: 'and' | 'or'
      readonly negada: boolean
      readonly condiciones: readonly Condicion[]
    }
  | {
      readonly tipo: 'prueba'
      readonly campo: Campo
      readonly negada: boolean
      readonly operacion: Operacion
    }

export type Cuantificador = 'any' | 'all'

export type Operacion =
  | {
      readonly tipo: 'binaria'
      readonly operador: string
      readonly cuantificador: Cuantificador | null
      readonly valor: string
    }
  | { readonly tipo: 'es'; readonly valor: 'null' | 'not_null' | 'true' | 'false' | 'unknown' }
  | { readonly tipo: 'en'; readonly valores: readonly string[] }
  | {
      readonly tipo: 'texto'
      readonly operador: string
      readonly idioma: string | null
      readonly valor: string
    }

export interface Orden {
  /** Order by a column of an embedded relation that holds at most one row. */
  readonly relacion: string | null
  readonly campo: Campo
  readonly descendente: boolean
  readonly nulos: 'first' | 'last' | null
}
