import { leerConexion } from '@/core/conexion/conexion.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import type { ImportesCuenta } from '@/pos/cobro/DetallesCobro.ts'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'
import { datosTicket } from '@/pos/papel/datosTicket.ts'
import { impresoraTicket } from '@/printing/impresoraTicket.ts'
import { imprimirTicket } from '@/printing/imprimirTicket.ts'
import { leerDestinoRed } from '@/printing/leerDestinoRed.ts'
import { urlResenaEnCache } from '@/site/resenas/resenasGuardadas.ts'
import { urlResenaSucursal } from '@/site/resenas/urlResenaSucursal.ts'
import { avisar } from '@/ui/avisos.tsx'

const PACIENCIA_RESENA_MS = 1_500

interface Lugar {
  readonly sucursal: Sucursal | null
  /** In how many branches the person at the till works. */
  readonly sucursales: number
}

/** Prints the customer's ticket on this till's printer, and says how it went. */
export async function imprimirTicketTermico(
  cuenta: CuentaAbierta,
  importes: ImportesCuenta,
  { sucursal, sucursales }: Lugar,
): Promise<void> {
  const destino = impresoraTicket()
  if (!destino) {
    return avisar.error('Error de impresión', {
      descripcion: 'No hay impresora seleccionada. Selecciona una impresora primero.',
    })
  }
  const datos = datosTicket(cuenta, importes, {
    empresa: empresaActual(),
    sucursal,
    variasSucursales: sucursales > 1,
    resenaUrl: await resenaParaPapel(sucursal?.id),
    ahora: ahoraServidor(),
  })
  const resultado = await imprimirTicket(destino, datos)
  if (!resultado.success) return avisar.error('Error de impresión', { descripcion: resultado.error })
  if (resultado.fallback) {
    return avisar.exito('Ticket impreso (sin logo)', {
      descripcion: 'No se pudo imprimir el logo, se imprimió solo texto',
    })
  }
  avisar.exito('Ticket impreso', { descripcion: `Impreso en ${leerDestinoRed(destino)?.host ?? destino}` })
}

/**
 * The review link for the ticket. When it takes long, the remembered one: a guest who waits for the bill does not wait
 * for it.
 */
async function resenaParaPapel(branchId: string | undefined): Promise<string | null> {
  const sinEsperar = () => urlResenaEnCache(branchId)
  return Promise.race([
    urlResenaSucursal(branchId, leerConexion().enLinea).catch(sinEsperar),
    new Promise<string | null>((dar) => setTimeout(() => dar(sinEsperar()), PACIENCIA_RESENA_MS)),
  ])
}
