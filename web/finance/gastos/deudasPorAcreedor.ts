import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'

export interface DeudaPorAcreedor {
  readonly nombre: string
  readonly total: number
  /** How many expenses are owed. */
  readonly gastos: number
}

interface GastoPorPagar {
  readonly amount: number
  readonly por_pagar_a: string | null
}

/** What is owed to whom, the most first. "Don Luis" and "don luis " are one person, called as in the first expense. */
export function deudasPorAcreedor(gastos: readonly GastoPorPagar[]): DeudaPorAcreedor[] {
  const deudas = new Map<string, DeudaPorAcreedor>()
  for (const { amount, por_pagar_a } of gastos) {
    const nombre = por_pagar_a?.trim()
    if (!nombre) continue
    const clave = nombre.toLocaleLowerCase('es')
    const antes = deudas.get(clave) ?? { nombre, total: 0, gastos: 0 }
    deudas.set(clave, {
      ...antes,
      total: redondearCentavos(antes.total + Number(amount)),
      gastos: antes.gastos + 1,
    })
  }
  return [...deudas.values()].toSorted((una, otra) => otra.total - una.total)
}
