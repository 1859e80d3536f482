import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'

export function urlRestaurante(slug: string): string {
  return `https://${slug}.${dominioRaiz()}`
}
