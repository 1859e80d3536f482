/*
 * Writes the subject and plain text of the account letters in Spanish; nothing is sent or stored
 * here. Letters that carry a working link take their wording from one table, which `redactar`
 * fills in and sets into a common frame. The two other letters, for an address that already has an
 * account and for one that an account has just left, are written whole. `Correos` adds the
 * recipient to the result and hands it to its `Buzon`.
 */
import type { TipoDeEnlace } from './enlaces.ts'

interface Texto {
  readonly asunto: string
  readonly motivo: string
  /**
   * Printed in the same paragraph as the sentence on the link's one hour, right after it, so it
   * has to read on from there.
   */
  readonly siNo: string
}

/**
 * Both letters about a change of address carry a link of type `email_change`. The extra name only
 * picks other wording for the address that the account still has.
 */
type Carta = TipoDeEnlace | 'email_change_current'

/**
 * The `Record` makes the compiler demand an entry for a newly added kind of link.
 */
const textos: Readonly<Record<Carta, (nombre: string, correoNuevo: string) => Texto>> = {
  // Opening this link confirms the account with the password chosen at sign-up, even a stranger's,
  // hence the advice to leave it closed.
  signup: (nombre) => ({
    asunto: `Confirma tu correo en ${nombre}`,
    motivo: `Gracias por crear tu cuenta en ${nombre}. Abre este enlace para confirmar tu correo y entrar:`,
    siNo: 'Si no creaste ninguna cuenta, no lo abras: alguien más escribió tu correo.',
  }),
  recovery: (nombre) => ({
    asunto: 'Crea tu contraseña nueva',
    motivo: `Nos pidieron una contraseña nueva para tu cuenta en ${nombre}. Abre este enlace para crearla:`,
    siNo: 'Si no la pediste, no tienes que hacer nada: tu contraseña sigue igual.',
  }),
  invite: (nombre) => ({
    asunto: `Te invitaron a ${nombre}`,
    motivo: `Te invitaron a usar ${nombre}. Abre este enlace para aceptar y entrar:`,
    siNo: 'Si no esperabas esta invitación, no tienes que hacer nada.',
  }),
  magiclink: (nombre) => ({
    asunto: `Tu enlace para entrar a ${nombre}`,
    motivo: `Abre este enlace para entrar a ${nombre}:`,
    siNo: 'Si no lo pediste, no tienes que hacer nada.',
  }),
  email_change: (nombre) => ({
    asunto: 'Confirma tu correo nuevo',
    motivo: `Pediste usar este correo para tu cuenta en ${nombre}. Abre este enlace, y también el que mandamos a tu correo de antes:`,
    siNo: 'Si no lo pediste, no tienes que hacer nada: la cuenta sigue como estaba.',
  }),
  // The one entry that reads `correoNuevo`: the owner must see which address would take over.
  email_change_current: (nombre, correoNuevo) => ({
    asunto: 'Alguien pide cambiar el correo de tu cuenta',
    motivo: `Nos pidieron que tu cuenta en ${nombre} use el correo ${correoNuevo}. Si fuiste tú, abre este enlace para permitirlo:`,
    siNo: 'Si no lo pediste, no lo abras y cambia tu contraseña: alguien está usando tu cuenta.',
  }),
}

export function redactar(
  carta: Carta,
  nombre: string,
  enlace: string,
  correoNuevo = '',
): { asunto: string; texto: string } {
  const { asunto, motivo, siNo } = textos[carta](nombre, correoNuevo)
  return {
    asunto,
    texto: ['Hola:', motivo, enlace, `El enlace vale una hora y sirve una sola vez. ${siNo}`, nombre].join(
      '\n\n',
    ),
  }
}

/** For whoever signs up with an address that has an account: he waits for a link that nobody would send. */
export const redactarYaTiene = (nombre: string, enlace: string): { asunto: string; texto: string } => ({
  asunto: 'Ya tienes cuenta: entra con ella',
  texto: [
    'Hola:',
    `Quisiste crear una cuenta en ${nombre} con este correo, y ya tienes una. La misma sirve en todos los restaurantes que usan este sistema: vuelve a la página y entra con este correo y la contraseña de siempre.`,
    'Si no la recuerdas, pide otra aquí:',
    enlace,
    'Si no fuiste tú, no tienes que hacer nada: tu cuenta sigue igual.',
    nombre,
  ].join('\n\n'),
})

/** For the address that an account had until now. */
export const redactarCambio = (nombre: string, correoNuevo: string): { asunto: string; texto: string } => ({
  asunto: 'El correo de tu cuenta cambió',
  texto: [
    'Hola:',
    `Tu cuenta en ${nombre} usa desde ahora el correo ${correoNuevo}. Si fuiste tú, no tienes que hacer nada.`,
    'Si no fuiste tú, alguien está usando tu cuenta: avisa hoy mismo a quien la administra.',
    nombre,
  ].join('\n\n'),
})
