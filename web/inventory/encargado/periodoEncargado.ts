export type Periodo = 'hoy' | 'semana'

/** By the device's calendar. The week is today and the seven days before it. */
export function rangoDe(
  periodo: Periodo,
  ahora = new Date(),
): { readonly desde: Date; readonly hasta: Date } {
  const dia = (atras: number) => new Date(ahora.getFullYear(), ahora.getMonth(), ahora.getDate() - atras)
  return { desde: dia(periodo === 'hoy' ? 0 : 7), hasta: new Date(dia(-1).getTime() - 1) }
}

export function esDeHoy(momento: string, ahora = new Date()): boolean {
  return new Date(momento).toDateString() === ahora.toDateString()
}
