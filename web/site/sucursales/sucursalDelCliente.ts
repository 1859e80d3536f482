import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'

const clave = () => claveAlmacenamiento('consumer-branch', true)

/** The branch from which the visitor ordered last on this device. */
export function sucursalDelCliente(): string | null {
  return recordado(clave())
}

export function recordarSucursalDelCliente(id: string): void {
  recordar(clave(), id)
}
