import { escribirImporte } from '@/ui/importe.ts'

/** The delivery fee as its field holds it: empty while nobody has said yet what bringing an order costs. */
export function textoCostoEnvio(costo: number, gratis: boolean): string {
  return costo > 0 || gratis ? escribirImporte(costo) : ''
}
