import { impresoraUsableAqui } from '@/printing/comandera/impresoraConfig.ts'
import type { ConfigEstacion } from '@/printing/estacion/repartirPorArea.ts'

/** Whether this computer reaches any of the branch's printers. */
export function hayImpresoraLocal({ general, areas, locales }: ConfigEstacion): boolean {
  const impresoras = [general, ...Array.from(areas.values(), ({ impresora }) => impresora)]
  return impresoras.some((impresora) => impresoraUsableAqui(impresora, locales))
}
