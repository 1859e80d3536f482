import { createHash, sign } from 'node:crypto'
import { comoQuienLlama } from '../_comun/backend.ts'
import { leerCuerpo, Rechazo, servir, sesionTerminada } from '../_comun/servir.ts'

// QZ Tray prints for whoever shows a request signed with this key. So it signs what the restaurant's staff prints, and
// nothing else that QZ Tray could be told to do on their computers.
const FIRMABLES = ['printers.find', 'printers.getDefault', 'print']

servir(async (peticion) => {
  const { request, payload } = await leerCuerpo(peticion)
  if (typeof payload !== 'string' || request !== createHash('sha256').update(payload).digest('hex')) {
    throw new Rechazo('La petición no corresponde a su resumen')
  }
  if (!esFirmable(payload)) throw new Rechazo('Solo se firman peticiones de impresión')

  // Only staff see their restaurant here.
  const backend = comoQuienLlama(peticion)
  const { data: empresas, error, status } = await backend.from('companies').select('id').limit(1)
  if (status === 401) throw sesionTerminada
  if (error || empresas.length === 0) throw new Rechazo('Entra con tu cuenta del restaurante')

  // In one line, with \n for its line ends, as settings hold it.
  const llave = Deno.env.get('LLAVE_QZ')?.replaceAll('\\n', '\n')
  if (!llave) throw new Rechazo('Falta la llave con la que se firman las impresiones')
  return sign('sha512', new TextEncoder().encode(request), llave).toString('base64')
})

function esFirmable(payload: string): boolean {
  try {
    const { call, params } = JSON.parse(payload)
    // For a printer with a file QZ Tray writes that file, whatever it is and wherever it lies on the till.
    return FIRMABLES.includes(call) && (params?.printer?.file ?? null) === null
  } catch {
    return false
  }
}
