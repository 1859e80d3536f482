import { randomUUID } from 'node:crypto'
import type { Ejecutor } from '../database/base.ts'
import type { Almacen } from './almacen.ts'
import { comprobarNombre } from './nombres.ts'
import { comprobarTipo, describir, escribirObjeto, type Lugar, leerCubo, limiteDe } from './registro.ts'

interface Deposito extends Lugar {
  readonly tipo: string
  readonly cuerpo: AsyncIterable<Uint8Array>
}

/**
 * Stores a file as the server itself, within the caller's transaction. Should that fail, the bytes stay without a
 * row and are swept at the next start.
 */
export async function depositar(tx: Ejecutor, almacen: Almacen, deposito: Deposito): Promise<void> {
  const { nombre, tipo, cuerpo } = deposito
  comprobarNombre(nombre)
  const cubo = await leerCubo(tx, deposito.cubo)
  comprobarTipo(cubo, tipo)
  const recibido = await almacen.recibir(cuerpo, limiteDe(cubo))
  const metadatos = describir({ mimetype: tipo, cacheControl: 'max-age=3600' }, recibido)
  const fila = { cubo: cubo.id, nombre, id: randomUUID(), dueno: null, version: recibido.version, metadatos }
  await escribirObjeto(tx, fila, false)
}
