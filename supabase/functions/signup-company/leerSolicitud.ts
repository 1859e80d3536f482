/*
 * Turns the loose fields of a sign-up form into a `Solicitud`, or throws. The values are trimmed
 * and put into one case first, and the rules then judge those cleaned values. Slug, country and
 * mistyped address have no rule here.
 */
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
  /** Where the same person had the mail sent a moment ago, mistyped; else empty. */
  readonly correoEquivocado: string
}

/** What the form sent, checked anew: anybody can send something else. The first thing wrong is said in words. */
export function leerSolicitud(cuerpo: Readonly<Record<string, unknown>>): Solicitud {
  // The password is read with this and not with `texto`: spaces at its ends belong to it and count
  // towards its length.
  const escrito = (campo: string) => (typeof cuerpo[campo] === 'string' ? cuerpo[campo] : '')
  const texto = (campo: string) => escrito(campo).trim()
  const solicitud = {
    nombre: texto('restaurant_name'),
    slug: texto('slug').toLowerCase(),
    ciudad: texto('city'),
    pais: texto('country').toUpperCase(),
    dueno: texto('owner_name'),
    telefono: texto('phone'),
    correo: texto('email'),
    clave: escrito('password'),
    correoEquivocado: texto('mistyped_email'),
  }
  const { nombre, ciudad, dueno, telefono, correo, clave } = solicitud
  // The order matters, because the first rule that fails supplies the message. A phone is measured
  // by its digits alone: "(55) 123-45" has 7 and passes.
  const reglas: [campo: string, cumple: boolean, motivo: string][] = [
    ['restaurant_name', mide(nombre, 2, 80), 'Escribe el nombre de tu restaurante.'],
    ['city', mide(ciudad, 0, 80), 'El nombre de la ciudad es demasiado largo.'],
    ['owner_name', mide(dueno, 2, 80), 'Escribe tu nombre.'],
    ['phone', mide(telefono.replace(/\D/g, ''), 7, 30), 'El teléfono lleva al menos 7 dígitos.'],
    ['email', mide(correo, 5, 160) && /^\S+@\S+\.\S+$/.test(correo), 'Revisa tu correo, parece incompleto.'],
    ['password', mide(clave, 8, 72), 'La contraseña lleva de 8 a 72 caracteres.'],
    ['accept_terms', cuerpo.accept_terms === true, 'Necesitas aceptar los términos para continuar.'],
  ]
  const faltas = reglas.filter(([, cumple]) => !cumple)
  const [primera] = faltas
  // One message, but the names of all faulty fields, so that the form can mark them together.
  if (primera) throw new Rechazo(primera[2], { datos: { fields: faltas.map(([campo]) => campo) } })
  return solicitud
}

/**
 * Both limits are included; a minimum of 0, as for the city, lets an empty text pass.
 */
const mide = (texto: string, minimo: number, maximo: number) =>
  texto.length >= minimo && texto.length <= maximo
