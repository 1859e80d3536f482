import { diaYMesEnCifras } from '@/core/fechas/diaYMesEnCifras.ts'
import { fechaYHoraEnZona } from '@/core/fechas/enZona.ts'

/** "02/01/2027 19:46" by the clock of the branch, as on the kitchen's paper. */
export function fechaEnPapel(momento: number): string {
  const [fecha = '', hora] = fechaYHoraEnZona(momento).split('T')
  const [ano, mes = '', dia = ''] = fecha.split('-')
  return `${diaYMesEnCifras(dia, mes)}/${ano} ${hora}`
}
