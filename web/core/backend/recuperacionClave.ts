/**
 * What the page's address said about the recovery of a password. The backend client takes the marks out of the
 * address as it starts, long before the screen that asks for the new password has loaded, so they are noted here
 * first.
 */
interface RecuperacionClave {
  /** The page was opened by a recovery link that works. */
  pedida: boolean
  /** The page was opened by a link that has expired or was used before. */
  enlaceFallido: boolean
}

function leerRecuperacion(fragmento: string): RecuperacionClave {
  return { pedida: fragmento.includes('type=recovery'), enlaceFallido: /\berror(_code)?=/.test(fragmento) }
}

let recuperacion = leerRecuperacion(globalThis.location?.hash ?? '')

export function recuperacionClave(): Readonly<RecuperacionClave> {
  return recuperacion
}

/** The backend client announced a recovery, perhaps before anybody listened. */
export function notarRecuperacion(): void {
  recuperacion = { ...recuperacion, pedida: true }
}

/** The person has a new password, or asks for another link: what the address said is over. */
export function olvidarRecuperacion(): void {
  recuperacion = leerRecuperacion('')
}
