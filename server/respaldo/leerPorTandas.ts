import type { Ejecutor } from '../database/base.ts'
import { quedaLugar } from '../disco.ts'
import { ErrorDeRespaldo } from './ErrorDeRespaldo.ts'

const FILAS_POR_TANDA = 200

/** Reads rows a few at a time, to be written to `carpeta`, and gives up before its disk is full: orders need some of it. */
export async function* leerPorTandas<Fila>(
  tx: Ejecutor,
  carpeta: string,
  consulta: string,
  valores: readonly unknown[] = [],
): AsyncGenerator<Fila[]> {
  await tx.consultar(`declare filas no scroll cursor for ${consulta}`, valores)
  for (;;) {
    if (!(await quedaLugar(carpeta))) {
      throw new ErrorDeRespaldo(`The disk with ${carpeta} is nearly full, and orders need what is left.`)
    }
    const tanda = await tx.consultar<Fila>(`fetch ${FILAS_POR_TANDA} from filas`)
    if (tanda.length === 0) break
    yield tanda
  }
  await tx.ejecutar('close filas')
}
