import type { LucideIcon } from 'lucide-react'

/** What the steps of a guide depend on. */
export interface ContextoGuia {
  /** Units in the cart. */
  readonly carrito: number
  /** Whether the visitor has signed in. */
  readonly sesion: boolean
}

export interface PasoGuia {
  readonly id: string
  /** A path, or any dish's page; without it the visitor stays on the page. */
  readonly ruta?: '/menu' | '/checkout' | '/mis-direcciones' | 'producto'
  /** The `data-tour` of the element that it talks about; without it the card stands in the middle. */
  readonly objetivo?: string
  /** Whether there may be no such element, and then no such step either. */
  readonly opcional?: true
  /** Asked once, when the guide begins. */
  readonly omitir?: (contexto: ContextoGuia) => boolean
  /** Repeated until its element is found: the page that hears of it may still be on its way. */
  readonly alEntrar?: () => void
  readonly icono: LucideIcon
  readonly titulo: string
  readonly texto: string | ((contexto: ContextoGuia) => string)
}

export interface Guia {
  /** Leads nowhere where no orders are brought. */
  readonly deDomicilio?: true
  readonly guia: readonly PasoGuia[]
  readonly icono: LucideIcon
  readonly titulo: string
  readonly texto: string
}
