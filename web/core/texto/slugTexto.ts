import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'

/** What is no letter of ours with an accent. `privado.subdominio_de` knows the same. */
const OTRAS: Readonly<Record<string, string>> = {
  ı: 'i',
  ł: 'l',
  đ: 'd',
  ø: 'o',
  æ: 'ae',
  œ: 'oe',
  ß: 'ss',
}

/** A text as a step of an address: "Estado de México" → "estado-de-mexico". */
export function slugTexto(texto: string): string {
  return normalizarBusqueda(texto)
    .replace(/[ıłđøæœß]/g, (letra) => OTRAS[letra] ?? '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
}
