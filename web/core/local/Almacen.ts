/** Makes the next value out of the stored one; undefined stands for no value. */
export type Cambio<Valor> = (anterior: Valor | undefined) => Valor | undefined

/** Values under text keys. Whoever reads one names the type that it stored. */
export interface Almacen {
  get<Valor>(clave: string): Promise<Valor | undefined>
  set(clave: string, valor: unknown): Promise<void>
  del(clave: string): Promise<void>
  /**
   * Puts in a value's place what `cambio` makes of it, or nothing. No other tab can write in between, as it can
   * between a `get` and a `set`.
   */
  cambiar<Valor>(clave: string, cambio: Cambio<Valor>): Promise<Valor | undefined>
  llaves(prefijo?: string): Promise<string[]>
}
