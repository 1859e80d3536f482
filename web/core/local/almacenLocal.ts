import type { Almacen } from '@/core/local/Almacen.ts'
import { AlmacenEnMemoria } from '@/core/local/AlmacenEnMemoria.ts'
import { AlmacenIndexado } from '@/core/local/AlmacenIndexado.ts'

let almacen: Almacen | null = null

/** What the device keeps for work without network. A browser that keeps nothing gets a store for this page alone. */
export function almacenLocal(): Almacen {
  almacen ??= globalThis.indexedDB ? new AlmacenIndexado() : new AlmacenEnMemoria()
  return almacen
}
