export interface Horario {
  /** `HH:MM`, or empty. */
  readonly abre: string
  readonly cierra: string
  /** Weekdays as settings name them, in any order. */
  readonly dias: readonly string[]
}

/** Hours that end before they begin end on the next day. */
export const pasaDeMedianoche = ({ abre, cierra }: Pick<Horario, 'abre' | 'cierra'>): boolean =>
  abre !== '' && cierra !== '' && cierra < abre

/** Why hours cannot be saved; null when they can. `cierre` is what the form calls the later time. */
export function faltaEnHorario({ abre, cierra, dias }: Horario, cierre = 'El último pedido'): string | null {
  if (!abre || !cierra) return 'Escribe la hora de apertura y de cierre'
  if (cierra === abre) return `${cierre} no puede ser a la hora de apertura`
  return dias.length === 0 ? 'Elige al menos un día' : null
}

export function esMismoHorario(uno: Horario, otro: Horario): boolean {
  const dias = ({ dias }: Horario) => dias.toSorted().join()
  return uno.abre === otro.abre && uno.cierra === otro.cierra && dias(uno) === dias(otro)
}
