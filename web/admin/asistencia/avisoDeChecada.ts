const LEJOS = /FUERA_DE_SUCURSAL:?(.*)/s

/** What somebody reads whose punch was refused; null when the backend gave no reason, and may have taken it. */
export function avisoDeChecada(mensaje: string): string | null {
  if (mensaje.includes('UBICACION_REQUERIDA')) {
    return 'Activa la ubicación de tu dispositivo para registrar tu entrada en la sucursal.'
  }
  const metros = LEJOS.exec(mensaje)?.[1]?.replace(/\D/g, '')
  return metros === undefined
    ? null
    : `Estás a ~${metros} m de la sucursal. Acércate para registrar tu entrada.`
}
