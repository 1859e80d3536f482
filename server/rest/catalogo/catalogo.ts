/** The part of the database that the interface exposes: what names mean, before a statement is written. */
export interface Catalogo {
  readonly tablas: ReadonlyMap<string, Tabla>
  readonly llaves: readonly Llave[]
  /** Overloads share a name. */
  readonly funciones: ReadonlyMap<string, readonly Funcion[]>
  /** Every way to write a type's name, with the one that goes into statements. */
  readonly tipos: ReadonlyMap<string, string>
}

export interface Tabla {
  readonly nombre: string
  readonly columnas: ReadonlyMap<string, Columna>
  readonly clavePrimaria: readonly string[]
}

export interface Columna {
  readonly nombre: string
  /** The type as it stands in a cast; for a domain, the type under it. */
  readonly tipo: string
  /** The expression that fills the column when a row says nothing. */
  readonly defecto: string | null
}

/** A foreign key. */
export interface Llave {
  readonly nombre: string
  readonly tabla: string
  readonly columnas: readonly string[]
  readonly destino: string
  readonly columnasDestino: readonly string[]
  /** Whether at most one row points at each target. */
  readonly unica: boolean
}

export interface Funcion {
  readonly nombre: string
  readonly argumentos: readonly Argumento[]
  readonly devuelve: Resultado
}

export interface Argumento {
  /** Empty for an argument that has no name. */
  readonly nombre: string
  readonly tipo: string
  readonly opcional: boolean
  readonly variadico: boolean
}

export interface Resultado {
  /** Rows can be chosen from and sorted by column; a value stands alone. */
  readonly tipo: 'nada' | 'valor' | 'filas'
  readonly conjunto: boolean
  /**
   * The table to which the rows belong, so that its relations can be embedded, or else a description of the columns.
   */
  readonly tabla: Tabla
}
