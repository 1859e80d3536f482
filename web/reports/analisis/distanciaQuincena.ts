/** How many days lie between a date (`YYYY-MM-DD`) and the nearest payday, the 1st or the 15th. */
export function distanciaQuincena(fecha: string): number {
  const [ano = 0, mes = 1, dia = 1] = fecha.split('-').map(Number)
  const diasDelMes = new Date(ano, mes, 0).getDate()
  return Math.min(dia - 1, Math.abs(dia - 15), diasDelMes - dia + 1)
}

/** When people have little left to spend. */
export const lejosDeQuincena = (fecha: string): boolean => distanciaQuincena(fecha) > 5
