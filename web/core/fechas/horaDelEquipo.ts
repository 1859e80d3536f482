/** Hour and minute on the clock of this device; nothing for what is no moment. */
export function horaDelEquipo(momento: number | string): string {
  const fecha = new Date(momento)
  if (Number.isNaN(fecha.getTime())) return ''
  return fecha.toLocaleTimeString('es-MX', { hour: '2-digit', minute: '2-digit' })
}
