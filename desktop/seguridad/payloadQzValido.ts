import { createHash } from 'node:crypto'
import { soloBytesYTexto } from '../../supabase/functions/_comun/soloBytesYTexto.ts'

/**
 * What the point of sale asks of QZ Tray. All else is refused: QZ Tray could also read files and talk to other devices.
 */
export const LLAMADAS_QZ: ReadonlySet<string> = new Set(['printers.find', 'printers.getDefault', 'print'])

const VENTANA_QZ_MS = 120_000
const MAX_PAYLOAD_QZ = 2 * 1024 * 1024
const CLAVES = new Set(['call,params,timestamp', 'call,timestamp'])

const NO_VALIDA = 'Petición de QZ Tray no válida.'

interface Opciones {
  readonly ahora?: number
  readonly impresoraRedPermitida?: (host: string, port: number) => boolean
}

/** The digest to sign for a request to QZ Tray, or an error that says why it is not signed. */
export function payloadQzValido(
  texto: unknown,
  { ahora = Date.now(), impresoraRedPermitida = () => true }: Opciones = {},
): string {
  if (typeof texto !== 'string' || texto === '' || texto.length > MAX_PAYLOAD_QZ) throw new Error(NO_VALIDA)
  const peticion = leerPeticion(texto)
  if (!esObjeto(peticion) || !CLAVES.has(Object.keys(peticion).sort().join())) throw new Error(NO_VALIDA)

  const { call, timestamp, params } = peticion
  if (typeof call !== 'string' || !LLAMADAS_QZ.has(call)) {
    throw new Error(`La Caja no firma "${enTexto(call)}" para QZ Tray.`)
  }
  if (typeof timestamp !== 'number' || !(Math.abs(timestamp - ahora) <= VENTANA_QZ_MS)) {
    throw new Error('Petición de QZ Tray vencida (revisa la hora de esta PC).')
  }
  if (call === 'print') revisarImpresion(params, impresoraRedPermitida)
  return createHash('sha256').update(texto).digest('hex')
}

function leerPeticion(texto: string): unknown {
  try {
    return JSON.parse(texto)
  } catch {
    throw new Error('La Caja solo firma peticiones de impresión de QZ Tray.')
  }
}

function revisarImpresion(params: unknown, redPermitida: (host: string, port: number) => boolean): void {
  if (!esObjeto(params) || !soloBytesYTexto(params.data)) throw new Error(NO_VALIDA)
  const impresora = params.printer
  // Where a file is named, QZ Tray writes to it instead of printing, whatever else names the printer.
  if (!esObjeto(impresora) || hay(impresora.file)) throw new Error(NO_VALIDA)
  const { host, port, name } = impresora
  if (hay(host) || hay(port)) {
    // Without a host, "undefined" would pass for the name of one.
    if (!hay(host) || !redPermitida(enTexto(host), Number(enTexto(port)))) {
      throw new Error('La impresora de red no está permitida.')
    }
  } else if (typeof name !== 'string' || name === '') throw new Error(NO_VALIDA)
}

const hay = (valor: unknown): boolean => valor !== undefined && valor !== null

/** Text of any value: `String` throws for an object that brings a `toString` of its own. */
const enTexto = (valor: unknown): string =>
  typeof valor === 'object' && valor !== null ? Object.prototype.toString.call(valor) : String(valor)

const esObjeto = (valor: unknown): valor is Record<string, unknown> =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor)
