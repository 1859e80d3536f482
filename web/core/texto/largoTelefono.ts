import { empresaActual } from '@/core/empresa/empresaActual.ts'

const CORTOS: Readonly<Record<string, number>> = { PE: 9, CL: 9, ES: 9, EC: 9, GT: 8, CR: 8 }

/** How many digits a mobile number has in a country, or else in the restaurant's. The backend has `privado.largo_telefono`. */
export function largoTelefono(pais = empresaActual()?.country): number {
  return CORTOS[pais ?? ''] ?? 10
}
