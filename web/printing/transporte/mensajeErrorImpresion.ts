export const REVISA_LA_RED =
  'Revisa que la comandera esté encendida y en la misma red Wi-Fi que esta computadora.'

/** The shell of the cash-register app wraps what its main process says. */
const ENVOLTURA = /^Error invoking remote method '[^']*':\s*(Error:\s*)?/

export function mensajeErrorImpresion(causa: unknown): string {
  const mensaje = (causa instanceof Error ? causa.message : String(causa)).replace(ENVOLTURA, '')
  return mensaje.includes('no contesta') ? `${mensaje} ${REVISA_LA_RED}` : mensaje
}
