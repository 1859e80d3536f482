/** Everybody who may try to write: the roles, somebody signed in who works nowhere, and a visitor of the public site. */
export const TODOS = [
  'admin',
  'co_admin',
  'encargado',
  'cajero',
  'mesero',
  'cocinero',
  'repartidor',
  'call_center',
  'inversionista',
  'sin_rol',
  'invitado',
  'publico',
] as const
export type Quien = (typeof TODOS)[number]

/**
 * What is tried where a row of the demo restaurant, or ids of its things, will not do. In all of it `$yo` stands for
 * whoever tries, and a table's name after `$` for the id of its sample row.
 */
export interface Linea {
  readonly pueden: readonly Quien[]
  /** Columns of the row, or arguments of the function. */
  readonly con?: Readonly<Record<string, unknown>>
  /** Arguments with which nobody may, such as a colleague's cash session. */
  readonly nunca?: Readonly<Record<string, unknown>>
  /** What a changed column becomes; otherwise it is written as it was. */
  readonly nuevo?: string
  /** What has to be there first, in SQL. */
  readonly antes?: string
}

/** To change one column may be another right than to change the rest: "cambiar status". */
export type Escritura = 'agregar' | 'cambiar' | 'borrar' | `cambiar ${string}`

/** Who may write what. Each subject has a file of its own here, and each write a line. */
export interface Derechos {
  readonly tablas: Readonly<Record<string, Readonly<Partial<Record<Escritura, readonly Quien[] | Linea>>>>>
  readonly funciones: Readonly<Record<string, readonly Quien[] | Linea>>
}

export const admin: readonly Quien[] = ['admin']
export const administracion: readonly Quien[] = ['admin', 'co_admin']
export const encargados: readonly Quien[] = [...administracion, 'encargado']
export const caja: readonly Quien[] = [...administracion, 'cajero']
export const meseros: readonly Quien[] = [...encargados, 'cajero', 'mesero']
export const cocina: readonly Quien[] = [...meseros, 'cocinero']
/** Whoever works in the restaurant. */
export const personal: readonly Quien[] = TODOS.filter((uno) => uno !== 'invitado' && uno !== 'publico')
/** Whoever has an account, be it a customer's. */
export const cuentas: readonly Quien[] = [...personal, 'invitado']
