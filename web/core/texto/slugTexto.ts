import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'

/** A text as a step of an address: "Estado de México" → "estado-de-mexico". */
export function slugTexto(texto: string): string {
  return normalizarBusqueda(texto)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
}
