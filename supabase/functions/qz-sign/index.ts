import { createHash, sign } from 'node:crypto'
import { comoQuienLlama } from '../_comun/backend.ts'
import { leerCuerpo, Rechazo, servir, sesionTerminada } from '../_comun/servir.ts'
import { soloBytesYTexto } from '../_comun/soloBytesYTexto.ts'

// QZ Tray prints for whoever shows a request signed with this key. So it signs what the restaurant's staff prints, and
// nothing else that QZ Tray could be told to do on their computers.
const FIRMABLES = ['printers.find', 'printers.getDefault', 'print']

servir(async (peticion) => {
  const { request, payload } = await leerCuerpo(peticion)
  if (typeof payload !== 'string' || request !== createHash('sha256').update(payload).digest('hex')) {
    throw new Rechazo('La petición no corresponde a su resumen')
  }
  const impresora = impresoraDe(payload)
  if (!impresora) throw new Rechazo('Solo se firman peticiones de impresión')

  const { error, status } = await comoQuienLlama(peticion).rpc('exigir_impresion', {
    p_host: impresora.host,
    p_puerto: impresora.port,
  })
  if (status === 401) throw sesionTerminada
  if (error) throw error.code === 'P0001' ? new Rechazo(error.message) : error

  // In one line, with \n for its line ends, as settings hold it.
  const llave = Deno.env.get('LLAVE_QZ')?.replaceAll('\\n', '\n')
  if (!llave) throw new Rechazo('Falta la llave con la que se firman las impresiones')
  return sign('sha512', new TextEncoder().encode(request), llave).toString('base64')
})

interface Impresora {
  readonly file?: unknown
  readonly host?: unknown
  readonly port?: unknown
}

/** The printer that a request is for, empty when it only asks which there are; null when it is not to be signed. */
function impresoraDe(payload: string): Impresora | null {
  try {
    const { call, params } = JSON.parse(payload)
    if (!FIRMABLES.includes(call)) return null
    if (call !== 'print') return {}
    // For a printer with a file QZ Tray writes that file, whatever it is and wherever it lies on the till.
    const { printer, data } = params
    return (printer.file ?? null) === null && soloBytesYTexto(data) ? printer : null
  } catch {
    return null
  }
}
