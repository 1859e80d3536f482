/*
 * Writes a short Spanish account of a run of days from their figures alone. It joins up to three
 * sentences: how the second half compares with the first, which days were best and worst, and what
 * seems to have moved sales. Parts with nothing to say return an empty text and are left out. The
 * days must come in date order, since the trend splits them by position.
 */
import {
  compararDias,
  conSigno,
  type DiaDeVenta,
  type Patron,
  patronesVenta,
  promedio,
} from '../_comun/patronesVenta.ts'

/** Fewer days make no story. */
const DIAS_MINIMOS = 5
/** A smaller difference is chance. */
const PCT_QUE_CUENTA = 5

const factores: Readonly<Record<Patron['icon'], string>> = {
  pay: 'la quincena',
  wknd: 'el fin de semana',
  flaca: 'los días antes de la quincena',
  rain: 'la lluvia',
}

/** The story of these days without anybody's help; empty when there are too few. */
export function narrarVentas(dias: readonly DiaDeVenta[]): string {
  const media = promedio(dias)
  if (dias.length < DIAS_MINIMOS || media <= 0) return ''
  // toSorted makes a copy; sorting in place would spoil the order that tendencia needs.
  const porVenta = dias.toSorted((a, b) => b.v - a.v)
  const [mejor, peor] = [porVenta[0], porVenta.at(-1)]
  if (!mejor || !peor) return ''
  // Distance from the average in whole percent: with an average of 200, a day of 260 gives 30. The
  // check above keeps the average over zero.
  const contraLaMedia = ({ v }: DiaDeVenta) => Math.round((Math.abs(v - media) / media) * 100)
  return [
    tendencia(dias),
    `Tu mejor día fue el ${nombrar(mejor)}, ${contraLaMedia(mejor)}% arriba de un día promedio; el más flojo, el ${nombrar(peor)}, ${contraLaMedia(peor)}% abajo.`,
    loQueMovio(dias),
  ]
    .filter(Boolean)
    .join(' ')
}

function tendencia(dias: readonly DiaDeVenta[]): string {
  // With an odd count the middle day falls in the second half: five days split into two and three.
  // Averages, not sums, keep the halves comparable.
  const mitad = Math.floor(dias.length / 2)
  const [antes, despues] = [promedio(dias.slice(0, mitad)), promedio(dias.slice(mitad))]
  // From an average of 200 to one of 230 is 15. A first half without sales has no percentage and
  // counts as 0, which also avoids dividing by zero.
  const pct = antes > 0 ? Math.round(((despues - antes) / antes) * 100) : 0
  if (Math.abs(pct) < PCT_QUE_CUENTA) return 'Tus ventas se mantuvieron parejas.'
  return `Tus ventas van ${pct > 0 ? 'subiendo' : 'bajando'}: la segunda mitad de estos días vendió ${Math.abs(pct)}% ${
    pct > 0 ? 'más' : 'menos'
  } que la primera.`
}

function loQueMovio(dias: readonly DiaDeVenta[]): string {
  const promociones = compararDias(
    dias,
    ({ promo }) => promo,
    ({ promo }) => !promo,
  )
  // Ranks causes by size whatever their sign, so -20 comes before 12; those under the threshold
  // fall out and three at most remain. Discounts are left out when compararDias gives null.
  const causas = [
    ...patronesVenta(dias).map(({ icon, pct }) => ({ nombre: factores[icon], pct })),
    ...(promociones === null ? [] : [{ nombre: 'los descuentos', pct: promociones }]),
  ]
    .filter(({ pct }) => Math.abs(pct) >= PCT_QUE_CUENTA)
    .toSorted((a, b) => Math.abs(b.pct) - Math.abs(a.pct))
    .slice(0, 3)
  if (causas.length === 0) {
    // What these days did not have, or nobody knows of, changed nothing either.
    const hubo = [
      ...(dias.some(({ pay, flaca }) => pay || flaca) ? ['la quincena'] : []),
      ...(dias.some(({ rain }) => rain !== undefined) ? ['el clima'] : []),
      ...(dias.some(({ promo }) => promo) ? ['los descuentos'] : []),
    ]
    // "Ni ... ni ..." needs at least two names; with fewer the sentence is dropped.
    return hubo.length > 1 ? `Ni ${hubo.join(' ni ')} cambiaron mucho la venta.` : ''
  }
  return `Lo que más pesó: ${causas.map(({ nombre, pct }) => `${nombre} (${conSigno(pct)})`).join(', ')}.`
}

/** "sábado 14 de febrero (San Valentín)" */
function nombrar({ d, hol, rain = 0 }: DiaDeVenta): string {
  // Noon UTC, formatted in UTC, keeps the calendar day the same whatever the server's time zone.
  const fecha = new Intl.DateTimeFormat('es-MX', {
    weekday: 'long',
    day: 'numeric',
    month: 'long',
    timeZone: 'UTC',
  })
    .format(new Date(`${d}T12:00:00Z`))
    .replace(',', '')
  // A holiday takes precedence over rain, and rain is mentioned only from 1 mm on.
  const seña = hol ?? (rain >= 1 ? 'llovió' : null)
  return seña ? `${fecha} (${seña})` : fecha
}
