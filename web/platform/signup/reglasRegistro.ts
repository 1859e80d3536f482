/** What the form holds. Its names are those of the page; the backend has its own. */
export interface DatosRegistro {
  readonly nombre: string
  readonly slug: string
  readonly ciudad: string
  readonly pais: string
  readonly dueno: string
  readonly telefono: string
  readonly email: string
  readonly password: string
  readonly terminos: boolean
  /** Only robots fill it in. */
  readonly website: string
}

export const DATOS_VACIOS: DatosRegistro = {
  nombre: '',
  slug: '',
  ciudad: '',
  pais: 'MX',
  dueno: '',
  telefono: '',
  email: '',
  password: '',
  terminos: false,
  website: '',
}

export const LARGO_CLAVE = 8

export type CampoRevisado = 'nombre' | 'dueno' | 'telefono' | 'email' | 'password' | 'terminos'

/** Which fields hold what they need. */
export function revisarDatos(datos: DatosRegistro): Readonly<Record<CampoRevisado, boolean>> {
  return {
    nombre: datos.nombre.trim().length >= 2,
    dueno: datos.dueno.trim().length >= 2,
    telefono: datos.telefono.replace(/\D/g, '').length >= 7,
    email: /\S+@\S+\.\S+/.test(datos.email),
    password: datos.password.length >= LARGO_CLAVE,
    terminos: datos.terminos,
  }
}

/** What of a typed text can stand in an address. */
export const soloDeDireccion = (texto: string): string => texto.toLowerCase().replace(/[^a-z0-9-]/g, '')

/** Names of the request that stand on the first step. */
const CAMPOS_PASO_UNO: readonly string[] = ['restaurant_name', 'slug', 'city', 'country']

export const esDelPasoUno = (campos: readonly string[]): boolean =>
  campos.some((campo) => CAMPOS_PASO_UNO.includes(campo))
