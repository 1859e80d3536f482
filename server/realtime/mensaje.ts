import type { Cambio, FilaEnTexto } from './cola.ts'
import type { Tabla } from './tabla.ts'

/** How much of a change a listener gets to see. */
export interface Vista {
  readonly columnas: readonly string[]
  /** What is shown of the former row: all these columns, or only those of its key. */
  readonly anterior: 'completa' | 'clave'
}

const valorCorto = 64

/** The change as the client library reads it. Beyond the length it comes with its short values only. */
export function escribirCambio(
  tabla: Tabla,
  cambio: Cambio,
  vista: Vista,
  momento: string,
  largoMaximo: number,
): string {
  const columnas = tabla.columnas.filter(({ nombre }) => vista.columnas.includes(nombre))
  const anteriores = columnas.filter(({ esClave }) => esClave || vista.anterior === 'completa')
  const { fila, anterior } =
    cambio.evento === 'DELETE' ? { fila: null, anterior: cambio.fila } : { ...cambio }

  const escribir = (excede: boolean): string => {
    const recortar = (texto: FilaEnTexto, elegidas: typeof columnas): Record<string, unknown> => {
      const valores = JSON.parse(texto) as Record<string, unknown>
      const celdas = elegidas.map(({ nombre }) => [nombre, valores[nombre]] as const)
      return Object.fromEntries(
        excede ? celdas.filter(([, valor]) => JSON.stringify(valor).length <= valorCorto) : celdas,
      )
    }
    return JSON.stringify({
      schema: tabla.esquema,
      table: tabla.nombre,
      commit_timestamp: momento,
      type: cambio.evento,
      columns: columnas.map(({ nombre, tipo }) => ({ name: nombre, type: tipo })),
      ...(fila === null ? {} : { record: recortar(fila, columnas) }),
      ...(anterior === null ? {} : { old_record: recortar(anterior, anteriores) }),
      errors: excede ? ['Error 413: Payload Too Large'] : null,
    })
  }

  const texto = escribir(false)
  return texto.length > largoMaximo ? escribir(true) : texto
}
