/*
 * Turns loose database columns into a printer that is complete or null, so that code behind it
 * need not check for a missing host, name or port.
 */
import type { AnchoPapel } from '@/printing/DisenoTicket.ts'
import type { ImpresoraConfig } from '@/printing/ImpresoraConfig.ts'
import { PUERTO_RAW } from '@/printing/leerDestinoRed.ts'

interface ImpresoraGuardada {
  readonly tipo: string | null
  readonly host: string | null
  readonly puerto: number | null
  readonly nombre: string | null
  readonly ancho: number | null
}

/**
 * Only an exact 58 gives the narrow paper; 57, null and anything else give 80.
 */
export const anchoPapel = (mm: number | null | undefined): AnchoPapel => (mm === 58 ? 58 : 80)

/** A printer as its columns hold it; null for one that could not print. */
export function normalizarImpresora(guardada: ImpresoraGuardada): ImpresoraConfig | null {
  const { tipo, host, puerto, nombre } = guardada
  const anchoMm = anchoPapel(guardada.ancho)
  // `||` rather than `??`, so that a port of 0 also becomes the default.
  if (tipo === 'red' && host) return { tipo, host, puerto: puerto || PUERTO_RAW, anchoMm }
  if (tipo === 'local' && nombre) return { tipo, nombre, anchoMm }
  // Reached by an unknown kind too, and by a known one whose host or name is blank.
  return null
}

export interface FilaAreaConImpresora {
  readonly impresora_tipo: string | null
  readonly impresora_host: string | null
  readonly impresora_puerto: number | null
  readonly impresora_nombre: string | null
  readonly impresora_ancho_mm: number | null
}

/**
 * For an area, null means that its tickets go to the general printer.
 */
export function impresoraDeArea(fila: FilaAreaConImpresora): ImpresoraConfig | null {
  return normalizarImpresora({
    tipo: fila.impresora_tipo,
    host: fila.impresora_host,
    puerto: fila.impresora_puerto,
    nombre: fila.impresora_nombre,
    ancho: fila.impresora_ancho_mm,
  })
}
