import { fechaLocal } from '@/core/fechas/fechaLocal.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { hoyParaElegir } from '@/core/fechas/hoyParaElegir.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'

/** The current month and those before it, newest first, as `YYYY-MM`, where the branch stands. */
export function ultimosMeses(cuantos: number, ahora = hoyParaElegir()): string[] {
  return Array.from({ length: cuantos }, (_, i) =>
    fechaLocal(new Date(ahora.getFullYear(), ahora.getMonth() - i)).slice(0, 7),
  )
}

/** "Enero 2027", of a month or of a date in it. */
export function nombreDeMes(mes: string): string {
  const [ano = 0, numero = 1] = mes.split('-').map(Number)
  const nombre = formatoDeFecha('es-MX', { month: 'long' }).format(new Date(ano, numero - 1))
  return `${conMayuscula(nombre)} ${ano}`
}
