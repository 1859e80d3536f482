import { paisEmpresa } from '@/core/empresa/empresaActual.ts'
import { diasFestivos } from '@/reports/patrones/diasFestivos.ts'
import type { DiaDeVenta } from '../../../supabase/functions/_comun/patronesVenta.ts'

/** Paydays and holidays are known for Mexico alone; elsewhere nothing is said of them. */
export const seConoceElCalendario = (): boolean => paisEmpresa().code === 'MX'

/** What a date (`YYYY-MM-DD`) means for people's purses. */
export function clasificarDia(fecha: string): Pick<DiaDeVenta, 'pay' | 'flaca' | 'wknd' | 'hol'> {
  const [ano = 0, mes = 0, dia = 0] = fecha.split('-').map(Number)
  const ultimo = new Date(Date.UTC(ano, mes, 0)).getUTCDate()
  const diaSemana = new Date(Date.UTC(ano, mes - 1, dia)).getUTCDay()
  const wknd = diaSemana === 0 || diaSemana === 6
  if (!seConoceElCalendario()) return { pay: false, flaca: false, wknd, hol: null }
  const pay = (dia >= 15 && dia <= 17) || dia >= ultimo - 1 || dia <= 2
  return {
    pay,
    flaca: !pay && ((dia >= 10 && dia <= 14) || (dia >= 25 && dia <= 28)),
    wknd,
    hol: diasFestivos[fecha.slice(5)] ?? null,
  }
}
