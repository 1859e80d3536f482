import type { Almacen } from '@/core/local/Almacen.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { sinLlegar } from '@/core/local/sinSubir.ts'

const COPIAS = /^(menu|mesas|zonas|cuentas|cocina|entregas|sesion|sucursal):/
const COLA = /^cola:/

/**
 * What signing out removes from the device: the copies, and the queues whose every operation has arrived. A queue
 * with anything else in it stays, for it is the only record of those sales.
 */
export async function borrarCopiasLocales(
  almacen: Almacen = almacenLocal(),
): Promise<{ borradas: number; colasConservadas: number }> {
  const cuenta = { borradas: 0, colasConservadas: 0 }
  let claves: string[] = []
  try {
    claves = await almacen.llaves()
  } catch (causa) {
    console.warn('[offline] no se pudieron borrar las copias locales', causa)
  }
  for (const clave of claves) {
    if (COLA.test(clave)) {
      if (await quitarColaTerminada(almacen, clave)) cuenta.borradas++
      else cuenta.colasConservadas++
    } else if (COPIAS.test(clave)) {
      // What cannot be removed stays for the next sign-out.
      await almacen.del(clave).then(
        () => cuenta.borradas++,
        () => {},
      )
    }
  }
  return cuenta
}

/** Looks and removes in one step: between two, another tab could add a sale, which would be removed too. */
async function quitarColaTerminada(almacen: Almacen, clave: string): Promise<boolean> {
  try {
    const queda = await almacen.cambiar(clave, (cola) => (sinLlegar(cola)?.length === 0 ? undefined : cola))
    return queda === undefined
  } catch {
    return false
  }
}
