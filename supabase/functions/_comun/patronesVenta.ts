/** What a day sold, and what may have been the reason. */
export interface DiaDeVenta {
  /** `YYYY-MM-DD` */
  readonly d: string
  readonly v: number
  readonly n: number
  readonly promo: boolean
  /** Around the 15th and the end of the month, when people are paid. */
  readonly pay: boolean
  /** The days before, when their money runs out. */
  readonly flaca: boolean
  readonly wknd: boolean
  readonly hol: string | null
  /** In millimetres; missing where the weather is not known. */
  readonly rain?: number
  /** In degrees Celsius. */
  readonly tmax?: number | null
}

export interface Patron {
  readonly icon: 'pay' | 'wknd' | 'flaca' | 'rain'
  readonly text: string
  /** By how much these days differ from the others, in percent. */
  readonly pct: number
}

type Condicion = (dia: DiaDeVenta) => boolean

const LLUVIA_MM = 1
/** One day alone says nothing. */
const DIAS_MINIMOS = 2

const normal: Condicion = ({ pay, flaca, wknd }) => !pay && !flaca && !wknd

/** How some days sold against others, in whole percent; null where there are too few of either. */
export function compararDias(dias: readonly DiaDeVenta[], grupo: Condicion, base: Condicion): number | null {
  const [unos, otros] = [dias.filter(grupo), dias.filter(base)]
  if (unos.length < DIAS_MINIMOS || otros.length < DIAS_MINIMOS) return null
  const contra = promedio(otros)
  return contra > 0 ? Math.round(((promedio(unos) - contra) / contra) * 100) : 0
}

export const promedio = (dias: readonly DiaDeVenta[]): number =>
  dias.length > 0 ? dias.reduce((suma, { v }) => suma + v, 0) / dias.length : 0

export const conSigno = (pct: number): string => `${pct >= 0 ? '+' : ''}${pct}%`

/** What paydays, weekends and rain do to the sales of these days. */
export function patronesVenta(dias: readonly DiaDeVenta[]): Patron[] {
  const comparar = (
    icon: Patron['icon'],
    que: string,
    grupo: Condicion,
    base: Condicion,
    nombreDeBase: string,
  ): Patron[] => {
    const pct = compararDias(dias, grupo, base)
    return pct === null ? [] : [{ icon, pct, text: `${que}: ${conSigno(pct)} vs ${nombreDeBase}.` }]
  }
  return [
    ...comparar('pay', 'En días de quincena vendes', ({ pay }) => pay, normal, 'días normales'),
    ...comparar(
      'wknd',
      'Fin de semana',
      ({ wknd }) => wknd,
      ({ wknd }) => !wknd,
      'entre semana',
    ),
    ...comparar('flaca', 'En quincena flaca', ({ flaca }) => flaca, normal, 'días normales'),
    ...comparar(
      'rain',
      'Días de lluvia',
      ({ rain }) => rain !== undefined && rain >= LLUVIA_MM,
      ({ rain }) => rain !== undefined && rain < LLUVIA_MM,
      'días secos',
    ),
  ]
}
