/** The restaurant as the whole client reads it: a row of `companies` with its gaps filled. */
export interface Empresa {
  id: string
  slug: string
  name: string
  status: string
  timezone: string
  currency: string
  locale: string
  country: string
  /** Null while the restaurant has set none; `tasaImpuesto` knows what applies then. */
  tax_rate: number | null
  branding: MarcaEmpresa
  contact: ContactoEmpresa
  /** What its site may promise. Null where nobody has asked: comes only with the answer that finds it by its address. */
  ofrece: OfertaDelSitio | null
  /** Comes only with the answer that finds a restaurant by its address. */
  public_integrations: { meta_pixel?: { pixel_id?: string } } | null
}

export interface OfertaDelSitio {
  /** The identifiers of the branches where orders from the site are picked up. */
  readonly recoger: readonly string[]
  /** Of those that bring them. */
  readonly domicilio: readonly string[]
  /** Cards are taken online. */
  readonly tarjeta: boolean
  readonly promociones: boolean
  readonly club: boolean
  /** Some branch has a public page. */
  readonly sucursales: boolean
}

export interface MarcaEmpresa {
  logo_url?: string
  /** Logo for dark backgrounds. */
  logo_light_url?: string
  ticket_logo_url?: string
  favicon_url?: string
  primary_color?: string
  secondary_color?: string
  ticket_footer?: string
  loyalty_name?: string
  tagline?: string
  meta_pixel_id?: string
  /** Design of the printed ticket; the printing room gives it its type. */
  ticket?: unknown
}

export interface ContactoEmpresa {
  whatsapp?: string
  phone?: string
  email?: string
  city?: string
  address?: string
  instagram?: string
  facebook?: string
  tiktok?: string
  website?: string
}
