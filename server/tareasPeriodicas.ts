import type { BaseDatos } from './database/base.ts'
import { BaseAusente } from './database/errores.ts'

const CADA_MS = 15 * 60_000

/**
 * Calls the project's `privado.tareas_periodicas`, as a scheduler does on the hosted service. What fell due while the
 * server was off is done before this resolves. Gives the function that ends it.
 */
export async function abrirTareasPeriodicas(base: BaseDatos): Promise<() => void> {
  const [fila] = await base.consultar<{ existe: boolean }>(
    `select to_regprocedure('privado.tareas_periodicas()') is not null as existe`,
  )
  if (!fila?.existe) return () => undefined

  const hacer = async () => {
    try {
      const fallos = await base.consultar<{ fallo: string }>(
        'select fallo from privado.tareas_periodicas() fallo',
      )
      // The next round makes up for it.
      for (const { fallo } of fallos) console.error('Periodic task failed:', fallo)
    } catch (causa) {
      if (!(causa instanceof BaseAusente)) console.error('Periodic tasks failed:', causa)
    }
  }
  await hacer()
  const reloj = setInterval(hacer, CADA_MS).unref()
  return () => clearInterval(reloj)
}
