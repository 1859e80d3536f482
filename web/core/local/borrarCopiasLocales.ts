import type { Almacen } from '@/core/local/Almacen.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'

const COPIAS = /^(menu|mesas|cuentas|sesion|sucursal):/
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
    const esCola = COLA.test(clave)
    if (!esCola && !COPIAS.test(clave)) continue
    if (esCola && !(await colaTerminada(almacen, clave))) {
      cuenta.colasConservadas++
      continue
    }
    try {
      await almacen.del(clave)
      cuenta.borradas++
    } catch {
      // It stays for the next sign-out.
    }
  }
  return cuenta
}

async function colaTerminada(almacen: Almacen, clave: string): Promise<boolean> {
  try {
    const cola = await almacen.get<{ ops: { estado: string }[] }>(clave)
    return cola?.ops.every((operacion) => operacion.estado === 'hecho') ?? false
  } catch {
    return false
  }
}
