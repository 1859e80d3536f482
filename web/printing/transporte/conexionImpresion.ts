import { ConexionQz } from '@/printing/transporte/ConexionQz.ts'
import { firmanteQz } from '@/printing/transporte/firmanteQz.ts'
import { puenteImpresion } from '@/printing/transporte/puenteCaja.ts'

// This computer prints through the cash-register app, or else through QZ Tray, with which the page keeps one
// connection. It ends when QZ Tray does, and whoever prints next opens another.

let conexion: ConexionQz | null = null
let apertura: Promise<ConexionQz> | null = null

/** Whether this computer can print as things stand, without a new attempt to connect. */
function impresionDisponible(): boolean {
  return Boolean(puenteImpresion() || conexion?.abierta)
}

/** Whether this computer can print; looks for QZ Tray when need be. */
export async function conectarQz(): Promise<boolean> {
  if (impresionDisponible()) return true
  return abrir().then(
    () => true,
    () => false,
  )
}

/** The connection to QZ Tray, which prints where the cash-register app does not. */
export async function conexionQz(): Promise<ConexionQz> {
  try {
    return await abrir()
  } catch (causa) {
    console.warn('QZ Tray connection failed:', causa)
    throw new Error('No se pudo conectar a QZ Tray. Asegúrate de que esté instalado y ejecutándose.')
  }
}

/** Several who find the connection closed open one together. */
async function abrir(): Promise<ConexionQz> {
  if (conexion?.abierta) return conexion
  apertura ??= ConexionQz.abrir(firmanteQz).finally(() => {
    apertura = null
  })
  conexion = await apertura
  return conexion
}
