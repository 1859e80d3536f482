import { codificacionPara, comprimir } from '../compresion.ts'
import { ErrorRest } from './errores.ts'
import type { Preferencias } from './peticion.ts'
import type { Formato, Resultado } from './sentencias/sentencia.ts'

const tipos: Readonly<Record<Formato['tipo'], string>> = {
  lista: 'application/json; charset=utf-8',
  uno: 'application/vnd.pgrst.object+json; charset=utf-8',
  csv: 'text/csv; charset=utf-8',
}

/** Refuses what the caller would not accept. Runs inside the transaction, so that a refused write never happened. */
export function exigir({ filas, excede }: Resultado, { formato, maximo }: Preferencias): void {
  if (excede) {
    throw new ErrorRest(413, 'PGRST129', 'The answer is too large', {
      hint: 'Ask for fewer columns, or for the rows in parts.',
    })
  }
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

/** An answer before it is sent. */
export interface Contestacion {
  readonly estado: number
  readonly texto: string | null
  readonly cabeceras: Headers
}

interface Respuesta {
  readonly estado: number
  readonly cuerpo: string | null
  readonly formato: Formato
  readonly cabeceras: Record<string, string>
}

export function responder(
  { estado, cuerpo, formato, cabeceras }: Respuesta,
  { estado: pedido, cabeceras: pedidas }: Resultado,
): Contestacion {
  const final = pedido === null ? estado : estadoPedido(pedido)
  const texto = final === 204 || final === 205 || final === 304 ? null : cuerpo
  const respuesta = new Headers(
    texto === null ? cabeceras : { 'content-type': tipos[formato.tipo], ...cabeceras },
  )
  if (pedidas !== null)
    for (const [nombre, valor] of cabecerasPedidas(pedidas)) respuesta.append(nombre, valor)
  return { estado: final, texto, cabeceras: respuesta }
}

/** Shorter answers are not packed: what fits into a few packets arrives as soon without it. */
const largoQueEstorba = 4_000

/**
 * The most that may wait to be packed at the same time. Packing takes several times its size, and goes on even when the
 * caller has hung up: what is beyond that goes out as it is.
 */
const largoEnCurso = 50_000_000
let enCurso = 0

/**
 * Sends an answer, packed if it is long. Over a restaurant's Wi-Fi its size is what takes time: thirty screens read the
 * open accounts all evening long.
 */
export async function enviar(
  { estado, texto, cabeceras }: Contestacion,
  peticion: Request,
): Promise<Response> {
  const opciones = { status: estado, headers: cabeceras }
  const codificacion = texto && texto.length > largoQueEstorba ? codificacionPara(peticion) : undefined
  if (!texto || !codificacion || enCurso + texto.length > largoEnCurso) return new Response(texto, opciones)
  cabeceras.set('content-encoding', codificacion)
  cabeceras.append('vary', 'accept-encoding')
  enCurso += texto.length
  try {
    return new Response(await comprimir(texto, codificacion, 'uno'), opciones)
  } finally {
    enCurso -= texto.length
  }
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
