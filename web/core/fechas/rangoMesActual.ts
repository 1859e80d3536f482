/** From the first moment of the date's month to the date itself, on the device's clock. */
export function rangoMesActual(fecha = new Date()): { from: Date; to: Date } {
  return { from: new Date(fecha.getFullYear(), fecha.getMonth(), 1), to: fecha }
}
