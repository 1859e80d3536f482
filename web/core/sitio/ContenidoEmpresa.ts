/** The texts of a restaurant's public site. Written by people and by older versions: anything may be missing. */
export interface ContenidoEmpresa {
  readonly hero?: { readonly kicker?: string; readonly title?: string; readonly subtitle?: string }
  readonly about?: {
    readonly title?: string
    readonly subtitle?: string
    readonly body?: string
    readonly values?: readonly { readonly title?: string; readonly text?: string }[]
  }
  readonly seo?: { readonly title?: string; readonly description?: string; readonly og_image_url?: string }
  readonly faq?: readonly { readonly q?: string; readonly a?: string }[]
  /** Unless it is false, the automatic questions follow the restaurant's own. */
  readonly faq_auto?: boolean
  readonly privacy?: { readonly body?: string; readonly updated_label?: string }
  /** The published design, which only its editor changes; `web/site` knows how to read it. */
  readonly sitio?: unknown
}

export const CONTENIDO_VACIO: ContenidoEmpresa = Object.freeze({})
