import { type ConfigEstacion, impresoraDeRelevo } from '@/printing/estacion/repartirPorArea.ts'

/** Whether this computer reaches any of the branch's printers. */
export function hayImpresoraLocal(config: ConfigEstacion): boolean {
  return impresoraDeRelevo(config) !== null
}
