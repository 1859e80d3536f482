import { enlaceWhatsApp } from '@/core/empresa/enlaceWhatsApp.ts'

/** Where a button of a section leads. */
export type Cta = 'menu' | 'pedir' | 'whatsapp'

export const TEXTOS_CTA: Readonly<Record<Cta, string>> = {
  menu: 'Ver el menú',
  pedir: 'Pedir ahora',
  whatsapp: 'Escríbenos por WhatsApp',
}

export function esCta(valor: unknown): valor is Cta {
  return typeof valor === 'string' && Object.hasOwn(TEXTOS_CTA, valor)
}

/** Null when the restaurant cannot be reached that way: the button is then left out. */
export function destinoCta(cta: Cta): { interno: boolean; href: string } | null {
  if (cta !== 'whatsapp') return { interno: true, href: '/menu' }
  const href = enlaceWhatsApp('Hola, vi su sitio y quiero hacer un pedido.')
  return href ? { interno: false, href } : null
}
