import { ErrorRest } from './errores.ts'
import type { Preferencias } from './peticion.ts'
import type { Formato, Resultado } from './sentencias/sentencia.ts'

const tipos: Readonly<Record<Formato['tipo'], string>> = {
  lista: 'application/json; charset=utf-8',
  uno: 'application/vnd.pgrst.object+json; charset=utf-8',
  csv: 'text/csv; charset=utf-8',
}

/** Refuses what the caller would not accept. Runs inside the transaction, so that a refused write never happened. */
export function exigir({ filas }: Resultado, { formato, maximo }: Preferencias): void {
  if (maximo !== null && filas > maximo) {
    throw new ErrorRest(400, 'PGRST124', 'Query result exceeds max-affected preference constraint', {
      details: `The query affects ${filas} rows`,
    })
  }
  if (formato.tipo === 'uno' && filas !== 1) {
    throw new ErrorRest(406, 'PGRST116', 'Cannot coerce the result to a single JSON object', {
      details: `The result contains ${filas} rows`,
    })
  }
}

/** Status and range of a read: part of the rows is 206, a start behind the last row 416. */
export function rangoDeLectura(
  { filas, total }: Resultado,
  salto: number,
  contar: boolean,
): { estado: number; rango: string } {
  const todas = contar ? (total ?? filas) : null
  if (todas !== null && salto > todas) {
    throw new ErrorRest(416, 'PGRST103', 'Requested range not satisfiable', {
      details: `An offset of ${salto} was requested, but there are only ${todas} rows.`,
    })
  }
  const tramo = filas > 0 ? `${salto}-${salto + filas - 1}` : '*'
  return { estado: todas !== null && filas < todas ? 206 : 200, rango: `${tramo}/${todas ?? '*'}` }
}

/** The database gives a list; the caller may want its only element, or lines under a head of column names. */
export function darForma(
  cuerpo: string | null,
  { tipo }: Formato,
  nombres: readonly string[],
): string | null {
  if (cuerpo === null || tipo === 'lista') return cuerpo
  if (tipo === 'uno') return cuerpo.slice(1, -1)
  const titulos = nombres.map((nombre) =>
    /[",\s]/.test(nombre) ? `"${nombre.replaceAll('"', '""')}"` : nombre,
  )
  return `${titulos.join(',')}\n${cuerpo}`
}

export interface Respuesta {
  readonly estado: number
  readonly cuerpo: string | null
  readonly formato: Formato
  readonly cabeceras: Record<string, string>
}

export function responder(
  { estado, cuerpo, formato, cabeceras }: Respuesta,
  { estado: pedido, cabeceras: pedidas }: Resultado,
): Response {
  const final = pedido === null ? estado : estadoPedido(pedido)
  const texto = final === 204 || final === 205 || final === 304 ? null : cuerpo
  const respuesta = new Headers(
    texto === null ? cabeceras : { 'content-type': tipos[formato.tipo], ...cabeceras },
  )
  if (pedidas !== null)
    for (const [nombre, valor] of cabecerasPedidas(pedidas)) respuesta.append(nombre, valor)
  return new Response(texto, { status: final, headers: respuesta })
}

function estadoPedido(texto: string): number {
  const estado = Number(texto)
  if (Number.isInteger(estado) && estado >= 200 && estado <= 599) return estado
  throw new ErrorRest(500, 'PGRST112', 'response.status guc must be a valid status code')
}

function cabecerasPedidas(texto: string): [string, string][] {
  try {
    const lista = JSON.parse(texto) as Record<string, string>[]
    return lista.flatMap((una) => [...new Headers(una)])
  } catch {
    throw new ErrorRest(
      500,
      'PGRST111',
      'response.headers guc must be a JSON array composed of objects with a single key and a string value',
    )
  }
}
