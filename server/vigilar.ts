import type { BaseDatos } from './database/base.ts'
import { BaseAusente } from './database/errores.ts'

interface Vigilancia {
  /** The project's function whose rows tell that something is due. */
  readonly pendientes: string
  /** The edge function that looks after it, and what it is sent. */
  readonly funcion: string
  readonly cuerpo?: object
  readonly cadaMs: number
}

/**
 * Has one of the project's edge functions look after what is due, as a scheduler does on the hosted service. Gives the
 * function that ends it.
 */
export function vigilar(
  base: BaseDatos,
  direccion: string,
  { pendientes, funcion, cuerpo = {}, cadaMs }: Vigilancia,
): () => void {
  const revisar = async () => {
    const [fila] = await base.consultar<{ existe: boolean }>(
      'select to_regprocedure($1) is not null as existe',
      [`${pendientes}()`],
    )
    if (!fila?.existe) return
    const hay = await base.consultar(`select from ${pendientes}() limit 1`)
    if (hay.length === 0) return
    const { ok, status } = await fetch(`${direccion}/functions/v1/${funcion}`, {
      method: 'POST',
      body: JSON.stringify(cuerpo),
    })
    if (!ok) throw new Error(`${funcion} answered ${status}`)
  }
  const reloj = setInterval(
    () =>
      void revisar().catch((causa) => {
        if (!(causa instanceof BaseAusente)) console.error(`${pendientes} could not be looked after:`, causa)
      }),
    cadaMs,
  ).unref()
  return () => clearInterval(reloj)
}
