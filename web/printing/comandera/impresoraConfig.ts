/*
 * Translates a printer between its three shapes: the stored setting, the single text that names a
 * destination, and the fields of the form. The two directions of the destination text have to
 * agree on the network prefix, since it alone tells a network printer from an installed one.
 */
import { type FilaAreaConImpresora, impresoraDeArea } from '@/printing/comandera/normalizarImpresora.ts'
import type { AnchoPapel } from '@/printing/DisenoTicket.ts'
import type { FormaImpresora } from '@/printing/FormaImpresora.ts'
import type { ImpresoraConfig } from '@/printing/ImpresoraConfig.ts'
import { leerDestinoRed, PREFIJO_RED, PUERTO_RAW } from '@/printing/leerDestinoRed.ts'
import { columnasDe } from '@/printing/ticket/papel.ts'
import { etiquetaDestino } from '@/printing/transporte/etiquetaDestino.ts'

export function destinoDeImpresora(impresora: ImpresoraConfig | null): string | null {
  if (impresora?.tipo !== 'red') return impresora?.nombre || null
  return impresora.host ? `${PREFIJO_RED}${impresora.host}:${impresora.puerto || PUERTO_RAW}` : null
}

/**
 * Whatever `leerDestinoRed` does not recognise is taken as the name of an installed printer.
 */
export function impresoraDeDestino(destino: string | null, anchoMm: AnchoPapel): ImpresoraConfig | null {
  if (!destino) return null
  const red = leerDestinoRed(destino)
  return red
    ? { tipo: 'red', host: red.host, puerto: red.port, anchoMm }
    : { tipo: 'local', nombre: destino, anchoMm }
}

/** `instaladas` is null while nobody knows which printers this computer has. */
export function impresoraUsableAqui(
  impresora: ImpresoraConfig | null,
  instaladas: ReadonlySet<string> | null,
): boolean {
  if (!impresora || !destinoDeImpresora(impresora)) return false
  // An installed printer gets the benefit of the doubt until the list is known; after that its
  // name has to match exactly.
  return impresora.tipo === 'red' || !instaladas || instaladas.has(impresora.nombre)
}

/** Letters on a line of the printer's paper. */
export function anchoLineaDe(impresora: ImpresoraConfig | null): number {
  // Without a printer the paper counts as 80 mm wide.
  return columnasDe(impresora?.anchoMm ?? 80)
}

/** The printer as its form starts. */
export function impresoraEditable(impresora: ImpresoraConfig | null, anchoMm: AnchoPapel): FormaImpresora {
  // The fields of the other kind start blank, so switching the kind in the form shows nothing left
  // over. `anchoMm` only counts when there is no printer yet.
  return {
    tipo: impresora?.tipo ?? null,
    host: impresora?.tipo === 'red' ? impresora.host : '',
    puerto: (impresora?.tipo === 'red' && impresora.puerto) || PUERTO_RAW,
    nombre: impresora?.tipo === 'local' ? impresora.nombre : '',
    anchoMm: impresora?.anchoMm ?? anchoMm,
  }
}

export function describirImpresoraArea(fila: FilaAreaConImpresora): string {
  const impresora = impresoraDeArea(fila)
  if (!impresora) return 'Usa la impresora general'
  return impresora.tipo === 'red'
    ? etiquetaDestino(destinoDeImpresora(impresora))
    : `${impresora.nombre} (instalada en una PC)`
}
