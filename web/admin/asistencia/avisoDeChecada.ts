import { formatearNumero } from '@/core/cantidades/formatearNumero.ts'

const LEJOS = /FUERA_DE_SUCURSAL:?(.*)/s

/** A phone knows its place better than this, also within walls. */
const MARGEN_DE_CELULAR_M = 100

/**
 * What somebody reads whose punch was refused; null when the backend gave no reason, and may have taken it. `margen`: by how
 * many metres the device may be wrong.
 */
export function avisoDeChecada(mensaje: string, margen = 0): string | null {
  if (mensaje.includes('UBICACION_REQUERIDA')) {
    return 'Activa la ubicación de tu dispositivo para registrar tu entrada en la sucursal.'
  }
  if (mensaje.includes('TURNO_CERRADO')) {
    return 'Un administrador corrigió ese turno, y ya tiene salida. Si seguiste trabajando, registra tu entrada y pide que corrija la hora.'
  }
  const metros = LEJOS.exec(mensaje)?.[1]?.replace(/\D/g, '')
  // He may be standing in it.
  if (margen > MARGEN_DE_CELULAR_M && Number(metros) < margen) {
    return `Este dispositivo no sabe bien dónde está (±${formatearNumero(Math.round(margen))} m). Activa su ubicación precisa, o registra tu entrada en tu celular.`
  }
  return metros === undefined
    ? null
    : `Estás a ~${metros} m de la sucursal. Acércate para registrar tu entrada.`
}
