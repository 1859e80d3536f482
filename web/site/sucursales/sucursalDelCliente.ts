import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado } from '@/core/local/memoriaDeEquipo.ts'

/** The branch from which the visitor ordered last on this device. */
export function sucursalDelCliente(): string | null {
  return recordado(claveAlmacenamiento('consumer-branch', true))
}
