import { comoServicio, usuarioDe } from '../_comun/backend.ts'
import type { Comprador } from '../_comun/conversiones.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { Rechazo } from '../_comun/servir.ts'

export interface Encargo {
  /** The restaurant whose page asks. */
  readonly empresa: string
  readonly metodo: string
  /** What the address says beside the action and the restaurant. */
  readonly busqueda: URLSearchParams
  /** Empty where the request brings none. */
  readonly cuerpo: Readonly<Record<string, unknown>>
  readonly visitante: string
  /** The token of the customer who has signed in, where the page sends it along. */
  readonly token: string | null
  /** The token with which the request itself is signed; null where the public key stands in its place. */
  readonly firma: string | null
  /** The origin of the page, where a browser tells it. */
  readonly pagina: string | null
  readonly navegador: string | null
}

export type Accion = (encargo: Encargo) => Promise<object>

/** Whoever orders, for the restaurant's ads. */
export const compradorDe = ({ visitante, navegador, pagina, cuerpo }: Encargo): Comprador => ({
  direccion: visitante,
  navegador,
  pagina,
  fbp: cuerpo.fbp,
  fbc: cuerpo.fbc,
})

/** The account that signs the request; without one the action is not for whoever asks. */
export async function exigirUsuario({ firma }: Encargo): Promise<string> {
  const usuario = await usuarioDe(firma)
  if (!usuario) throw new Rechazo('Inicia sesión para continuar', { estado: 401 })
  return usuario
}

/** Asks the database for the customer who has signed in. */
export async function comoCliente<T extends object | null>(
  encargo: Encargo,
  funcion: string,
  argumentos: object = {},
): Promise<T> {
  const p_usuario = await exigirUsuario(encargo)
  return respuestaDe<T>(comoServicio().rpc(funcion, { p_company: encargo.empresa, p_usuario, ...argumentos }))
}
