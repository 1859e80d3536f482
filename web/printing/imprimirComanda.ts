/*
 * Lays out a kitchen ticket as text and sends it to a printer, answering with a result in place of
 * an exception. A missing printer or an empty ticket is answered before any layout; later failures
 * are logged and put into words for the screen.
 */
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import type { Comanda } from '@/printing/Comanda.ts'
import { armarComanda } from '@/printing/comanda/armarComanda.ts'
import { leerComanderaLocal } from '@/printing/comanda/comanderaLocal.ts'
import { destinoDeComandas } from '@/printing/destinoDeComandas.ts'
import { imprimirTextoComanda } from '@/printing/transporte/imprimirTextoComanda.ts'

interface OpcionesImpresion {
  /** Where to print; left out, the branch's printer, or else the one that was chosen on this device. */
  readonly impresora?: string | null
  readonly anchoLinea?: number
}

export type ResultadoImpresion = { readonly ok: true } | { readonly ok: false; readonly error: string }

/** Prints a kitchen ticket; it never rejects. */
export async function imprimirComanda(
  comanda: Comanda,
  { impresora, anchoLinea }: OpcionesImpresion = {},
): Promise<ResultadoImpresion> {
  // With `||` an empty printer name falls back just like null does.
  const destino = impresora || destinoDeComandas()
  if (!destino) return { ok: false, error: 'No hay impresora de cocina ni de tickets seleccionada.' }
  if (comanda.items.length === 0) return { ok: false, error: 'La comanda no tiene platillos.' }
  // The station's engine lowers its count of running prints after this call without a `finally`,
  // so a rejection would leave it showing as printing.
  try {
    const ancho = anchoLinea ?? leerComanderaLocal().anchoLinea
    await imprimirTextoComanda(destino, armarComanda(comanda, { anchoLinea: ancho }))
    return { ok: true }
  } catch (causa) {
    console.error('[QZ] Comanda de cocina:', causa)
    return { ok: false, error: palabrasDelError(causa, 'Error desconocido al imprimir la comanda') }
  }
}
