import { enviarAlPixel } from '@/site/analitica/pixelMeta.ts'
import { registrarEventoSitio } from '@/site/analitica/registrarEventoSitio.ts'

/** Meta's names of the events that the restaurant's own figures count too, with their names there. */
const PROPIOS = {
  PageView: 'page_view',
  ViewContent: 'view_item',
  AddToCart: 'add_to_cart',
  InitiateCheckout: 'begin_checkout',
  Purchase: 'purchase',
  CompleteRegistration: 'sign_up',
} as const

interface DatosEvento {
  readonly content_ids?: readonly string[]
  readonly value?: number
  readonly [otro: string]: unknown
}

/** Counts an event in the restaurant's own figures and in its Meta pixel. */
export function rastrearEvento(nombre: string, datos: DatosEvento = {}, idEvento?: string): void {
  if (esPropio(nombre)) {
    const deUnPlatillo = nombre === 'ViewContent' || nombre === 'AddToCart'
    registrarEventoSitio(PROPIOS[nombre], {
      productId: deUnPlatillo ? datos.content_ids?.[0] : undefined,
      value: datos.value,
      orderId: nombre === 'Purchase' ? idEvento : undefined,
    })
  }
  enviarAlPixel(nombre, datos, idEvento)
}

function esPropio(nombre: string): nombre is keyof typeof PROPIOS {
  return Object.hasOwn(PROPIOS, nombre)
}
