import { Rechazo } from '../_comun/servir.ts'

export interface Solicitud {
  readonly nombre: string
  readonly slug: string
  readonly ciudad: string
  readonly pais: string
  readonly dueno: string
  readonly telefono: string
  readonly correo: string
  readonly clave: string
}

/** What the form sent, checked anew: anybody can send something else. The first thing wrong is said in words. */
export function leerSolicitud(cuerpo: Readonly<Record<string, unknown>>): Solicitud {
  const faltas: [campo: string, motivo: string][] = []
  function leer(campo: string, vale: boolean | ((texto: string) => boolean), motivo: string): string {
    const valor = cuerpo[campo]
    const texto = typeof valor === 'string' ? valor : ''
    if (typeof vale === 'boolean' ? !vale : !vale(texto.trim())) faltas.push([campo, motivo])
    return texto.trim()
  }
  const entre = (minimo: number, maximo: number) => (texto: string) =>
    texto.length >= minimo && texto.length <= maximo

  const solicitud = {
    nombre: leer('restaurant_name', entre(2, 80), 'Escribe el nombre de tu restaurante.'),
    slug: leer('slug', true, '').toLowerCase(),
    ciudad: leer('city', entre(0, 80), 'El nombre de la ciudad es demasiado largo.'),
    pais: leer('country', entre(2, 2), 'Elige un país de la lista.').toUpperCase(),
    dueno: leer('owner_name', entre(2, 80), 'Escribe tu nombre.'),
    telefono: leer('phone', esTelefono, 'El teléfono lleva al menos 7 dígitos.'),
    correo: leer('email', esCorreo, 'Revisa tu correo, parece incompleto.'),
    clave: String(cuerpo.password ?? ''),
  }
  leer('password', entre(8, 72)(solicitud.clave), 'La contraseña lleva de 8 a 72 caracteres.')
  leer('accept_terms', cuerpo.accept_terms === true, 'Necesitas aceptar los términos para continuar.')
  const [primera] = faltas
  if (primera) throw new Rechazo(primera[1], { datos: { fields: faltas.map(([campo]) => campo) } })
  return solicitud
}

const esTelefono = (texto: string) => texto.length <= 30 && texto.replace(/\D/g, '').length >= 7
const esCorreo = (texto: string) => texto.length <= 160 && /^\S+@\S+\.\S+$/.test(texto)
