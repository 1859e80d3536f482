/** Values under text keys. Whoever reads one names the type that it stored. */
export interface Almacen {
  get<Valor>(clave: string): Promise<Valor | undefined>
  set(clave: string, valor: unknown): Promise<void>
  del(clave: string): Promise<void>
  llaves(prefijo?: string): Promise<string[]>
}
