import type { Almacen } from '@/core/local/Almacen.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { codigoDispositivo } from '@/pos/cola/dispositivo.ts'
import { noSeGuardo } from '@/pos/cola/noSeGuardo.ts'

/** Numbers what this device sells without network: C-0001, C-0002… */
export class GeneradorFolios {
  readonly almacen: Almacen

  constructor(almacen: Almacen = almacenLocal()) {
    this.almacen = almacen
  }

  /** Counted in one step with the storing, so that two tabs never draw the same number. */
  async siguiente(branchId: string, codigo: string): Promise<string> {
    const numero = await this.almacen.cambiar<number>(
      `folio:${branchId}:${codigo}`,
      (ultimo) => (ultimo ?? 0) + 1,
    )
    return `${codigo}-${String(numero).padStart(4, '0')}`
  }
}

let generador: GeneradorFolios | null = null

export async function siguienteFolio(branchId: string): Promise<string> {
  generador ??= new GeneradorFolios()
  return generador.siguiente(branchId, await codigoDispositivo(branchId)).catch(noSeGuardo)
}
