/*
 * Turns the messages that pages send into calls on the handlers it is given, once the sender fits
 * the rule for that name. Questions are answered with info or null, requests return a result or
 * fail, and notices return nothing. Names arrive as plain strings, so es first narrows them to the
 * keys of a rule table; the handler is looked up only after that and the sender's rule have both
 * passed.
 */
import type { Reglas } from '../cascaron/Cascaron.ts'
import type { Avisos, InfoCaja, Peticiones } from '../puente/Mensajes.ts'
import type { ReglaDeRemitente, reglasDeRemitente } from './reglasDeRemitente.ts'

/** Pages send what they like, so each of these functions judges its own arguments. */
export type AtenderPeticiones = {
  readonly [Nombre in keyof Peticiones]: (
    ...argumentos: readonly unknown[]
  ) => ReturnType<Peticiones[Nombre]> | Promise<ReturnType<Peticiones[Nombre]>>
}
export type AtenderAvisos = {
  readonly [Nombre in keyof Avisos]: (...argumentos: readonly unknown[]) => void
}

interface Atencion {
  readonly remitentes: ReturnType<typeof reglasDeRemitente>
  readonly info: () => InfoCaja
  readonly peticiones: AtenderPeticiones
  readonly avisos: AtenderAvisos
}

const NO_PERMITIDO = 'No permitido'

/** Obeys a page's message only after a rule has accepted who sent it. */
export function atenderMensajes({
  remitentes: { esPosDelRestaurante, esVentanaDeLaCaja, esPantallaLocal },
  info,
  peticiones,
  avisos,
}: Atencion): Pick<Reglas, 'pregunta' | 'peticion' | 'aviso'> {
  // The Record type demands a rule for every name in Peticiones, so a request added there without
  // one does not compile.
  const reglaDePeticion: Readonly<Record<keyof Peticiones, ReglaDeRemitente>> = {
    certificadoQz: esPosDelRestaurante,
    firmarQz: esPosDelRestaurante,
    impresoras: esPosDelRestaurante,
    buscarImpresorasRed: esPosDelRestaurante,
    imprimir: esPosDelRestaurante,
    guardarRestaurante: esPantallaLocal,
  }
  const reglaDeAviso: Readonly<Record<keyof Avisos, ReglaDeRemitente>> = {
    recargarEnLinea: esPosDelRestaurante,
    posponerAvisoConexion: esPosDelRestaurante,
    instalarActualizacion: esPosDelRestaurante,
    posponerActualizacion: esPosDelRestaurante,
    reintentar: esPantallaLocal,
  }

  return {
    pregunta: (remitente) => (esVentanaDeLaCaja(remitente) ? info() : null),
    async peticion(nombre, argumentos, remitente) {
      // The order matters: es must pass before the table is indexed, or 'toString' would find an
      // inherited function and call it as a rule.
      if (!es(nombre, reglaDePeticion) || !reglaDePeticion[nombre](remitente)) {
        // This request reports a refusal as a result, while the others reject.
        if (nombre === 'guardarRestaurante') return { ok: false, error: NO_PERMITIDO }
        throw new Error(NO_PERMITIDO)
      }
      try {
        // The await keeps a rejected promise inside the try; without it sinRuta would see only
        // errors thrown at once.
        return await peticiones[nombre](...argumentos)
      } catch (causa) {
        throw sinRuta(causa)
      }
    },
    aviso(nombre, argumentos, remitente) {
      // A notice has no answer, so an unknown name or a refused sender is dropped silently.
      if (es(nombre, reglaDeAviso) && reglaDeAviso[nombre](remitente)) avisos[nombre](...argumentos)
    },
  }
}

const es = <Nombre extends string>(
  nombre: string,
  reglas: Readonly<Record<Nombre, unknown>>,
): nombre is Nombre => Object.hasOwn(reglas, nombre)

/** Cuts the path out of a file system's error: where things lie on this computer is no page's business. */
const sinRuta = (causa: unknown): unknown =>
  causa instanceof Error && 'path' in causa
    ? new Error(causa.message.split(', ')[0], { cause: causa })
    : causa
