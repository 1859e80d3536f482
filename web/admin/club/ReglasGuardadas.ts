import type { Fila } from '@/core/backend/Fila.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { seParece } from '@/core/dinero/seParece.ts'
import { comoEnMexico } from '@/core/empresa/empresaActual.ts'
import { SEMANA } from '@/core/fechas/semana.ts'

/** What customers earn and when they may use it: the same at every branch. */
export type ReglasGuardadas = Omit<Fila<'club_config'>, 'saldos_desde'>

type Unidad = '%' | '$' | 'días'
interface CampoDeReglas {
  readonly campo: Exclude<
    keyof ReglasGuardadas,
    'company_id' | 'activo' | 'dias_dobles' | 'ventana_oro_dias' | 'cumple_multiplicador'
  >
  readonly etiqueta: string
  readonly unidad: Unidad
}
interface SeccionDeReglas {
  readonly titulo: string
  readonly ayuda: string
  readonly campos: readonly CampoDeReglas[]
}

export const SECCIONES_CLUB: readonly SeccionDeReglas[] = [
  {
    titulo: 'Cuánto ganan',
    ayuda: 'Porcentaje de cada compra sin promoción que regresa como saldo.',
    campos: [
      { campo: 'pct_base', etiqueta: 'Días normales', unidad: '%' },
      { campo: 'pct_dias', etiqueta: 'Días dobles', unidad: '%' },
    ],
  },
  {
    titulo: 'Nivel Oro',
    ayuda: 'Clientes que compran mucho en 90 días ganan más.',
    campos: [
      { campo: 'umbral_oro', etiqueta: 'Compra para ser Oro (90 días)', unidad: '$' },
      { campo: 'pct_oro', etiqueta: 'Oro: días normales', unidad: '%' },
      { campo: 'pct_oro_dias', etiqueta: 'Oro: días dobles', unidad: '%' },
    ],
  },
  {
    titulo: 'Bono de bienvenida',
    ayuda: 'Se da una sola vez, en la primera compra que cumpla el mínimo.',
    campos: [
      { campo: 'bono_bienvenida', etiqueta: 'Bono', unidad: '$' },
      { campo: 'bono_compra_min', etiqueta: 'Compra mínima para el bono', unidad: '$' },
    ],
  },
  {
    titulo: 'Uso y vencimiento',
    ayuda: 'Cuándo se puede usar el saldo y cuándo se pierde.',
    campos: [
      { campo: 'minimo_uso', etiqueta: 'Saldo mínimo para usarlo', unidad: '$' },
      { campo: 'vigencia_dias', etiqueta: 'Vence si no compra en', unidad: 'días' },
    ],
  },
]

/** In Mexican pesos. */
const COMPRA = 300

/** What the rules give for a usual purchase, in words: before, the amount that counts most, and after it. */
export function ejemploDeReglas({ pct_base, pct_dias, pct_oro, dias_dobles }: ReglasGuardadas) {
  const compra = comoEnMexico(COMPRA)
  const gana = (porciento: number) => formatearMoneda((compra * porciento) / 100, 'lista')
  const doble = SEMANA.find(({ iso }) => iso === dias_dobles[0])
  const siEsDoble = doble ? ` (${gana(pct_dias)} si es ${doble.nombre.toLowerCase()})` : ''
  return {
    antes: `Ejemplo: una compra de ${formatearMoneda(compra, 'corto')} sin promoción gana `,
    gana: gana(pct_base),
    despues: `${siEsDoble}. Un cliente Oro gana ${gana(pct_oro)}.`,
  }
}

/** The numbers that are many times what they were, in words. What a zero switches off is none of them. */
export function reglasLejanas(editadas: ReglasGuardadas, guardadas: ReglasGuardadas): readonly string[] {
  return SECCIONES_CLUB.flatMap(({ campos }) => campos).flatMap(({ campo, etiqueta, unidad }) => {
    const [ahora, antes] = [editadas[campo], guardadas[campo]]
    if (ahora === 0 || seParece(ahora, antes)) return []
    const escrita = (cuanto: number) =>
      unidad === '$' ? formatearMoneda(cuanto, 'corto') : `${cuanto} ${unidad}`
    return `${etiqueta}: ${escrita(ahora)}, antes ${escrita(antes)}`
  })
}

/** Whether the rules differ; that the club is on or off is none of them, since its switch saves it by itself. */
export function sonOtrasReglas(editadas: ReglasGuardadas, guardadas: ReglasGuardadas): boolean {
  return JSON.stringify({ ...editadas, activo: guardadas.activo }) !== JSON.stringify(guardadas)
}
