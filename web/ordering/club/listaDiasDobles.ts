const DIAS: Readonly<Record<number, string>> = {
  1: 'lunes',
  2: 'martes',
  3: 'miércoles',
  4: 'jueves',
  5: 'viernes',
  6: 'sábados',
  7: 'domingos',
}

/** Weekdays as they are said after "los"; Monday is 1. */
export function listaDiasDobles(dias: readonly number[] | null | undefined): string {
  const nombres = (dias ?? []).flatMap((dia) => DIAS[dia] ?? [])
  const ultimo = nombres.pop() ?? ''
  return nombres.length > 0 ? `${nombres.join(', ')} y ${ultimo}` : ultimo
}
