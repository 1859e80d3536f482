/*
 * Turns CSV text into dishes and readable errors, line by line, so that one bad line does not stop
 * the rest. The first line with content settles the delimiter and, if it is a header, where each
 * column lies; the lines after it are read with both.
 */
import { type ColumnaMenuCsv, SINONIMOS_COLUMNAS_CSV } from '@/core/csv/columnasMenuCsv.ts'
import { partirLineaCsv } from '@/core/csv/partirLineaCsv.ts'
import { ajustar, CATEGORIA_GENERAL, type FilaMenuCsv, LARGOS } from '@/menu/importar/FilaMenuCsv.ts'
import { leerPrecio } from '@/menu/importar/leerPrecio.ts'

type Lugares = ReadonlyMap<ColumnaMenuCsv, number>

const SIN_ENCABEZADO: Lugares = new Map([
  ['name', 0],
  ['category', 1],
  ['price', 2],
  ['description', 3],
])

interface MenuLeido {
  readonly filas: readonly FilaMenuCsv[]
  /** What is wrong with the other lines, by their number in the file. */
  readonly errores: readonly string[]
}

/** The dishes in the text of a CSV file, with commas or semicolons, and with or without a line that names its columns. */
export function leerMenuCsv(texto: string): MenuLeido {
  const filas: FilaMenuCsv[] = []
  const errores: string[] = []
  let delimitador: string | undefined
  let lugares = SIN_ENCABEZADO
  for (const [indice, linea] of texto
    .replace(/^\uFEFF/, '')
    .split(/\r?\n/)
    .entries()) {
    if (!linea.trim()) continue
    // Must come before the delimiter is set, since its absence marks the first line.
    const esPrimera = delimitador === undefined
    // A tie goes to the comma; `Nombre;Precio;Categoría` has two semicolons against none.
    delimitador ??= veces(linea, ';') > veces(linea, ',') ? ';' : ','
    const campos = partirLineaCsv(linea, delimitador)
    const encabezado = esPrimera ? leerEncabezado(campos) : null
    if (encabezado) {
      lugares = encabezado
      continue
    }
    // A column that the header lacks, or a line too short, gives an empty text.
    const fila = leerFila((columna) => campos[lugares.get(columna) ?? -1] ?? '')
    // The index counts blank lines too, so the number matches the file.
    if (typeof fila === 'string') errores.push(`Línea ${indice + 1}: ${fila}`)
    else filas.push(fila)
  }
  return { filas, errores }
}

const veces = (linea: string, letra: string) => linea.split(letra).length - 1

function leerEncabezado(campos: readonly string[]): Lugares | null {
  const lugares = new Map<ColumnaMenuCsv, number>()
  for (const [lugar, campo] of campos.entries()) {
    const columna = SINONIMOS_COLUMNAS_CSV.get(campo.toLowerCase())
    if (columna) lugares.set(columna, lugar)
  }
  // Name and price are required of a header; otherwise the line is read as a dish in the usual
  // order.
  return lugares.has('name') && lugares.has('price') ? lugares : null
}

/** A dish, or why the line is none. */
function leerFila(campo: (columna: ColumnaMenuCsv) => string): FilaMenuCsv | string {
  const name = ajustar(campo('name'), LARGOS.name)
  if (!name) return 'falta el nombre'
  const price = leerPrecio(campo('price'))
  if (price === null) return `precio no válido (${campo('price')})`
  return {
    name,
    category: ajustar(campo('category'), LARGOS.category) || CATEGORIA_GENERAL,
    price,
    description: ajustar(campo('description'), LARGOS.description),
  }
}
