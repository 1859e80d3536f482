/** What a restaurant gives to the generator of sites, and what it gets back. Client and edge function both know it. */

export interface ArchivoBorrador {
  /** In the bucket `sitio-ia`, under the draft's own folder. */
  readonly ruta: string
  readonly tipo: 'logo' | 'foto' | 'menu'
  readonly mime: string
  readonly nombre: string
}

export interface EntradasIA {
  readonly cocina?: string
  readonly especial?: string
  readonly tono?: 'calido' | 'elegante' | 'divertido' | 'directo'
  readonly publico?: string
  readonly domicilio?: 'si' | 'no' | 'pronto'
}

export interface EtapaIA {
  readonly estado: 'pendiente' | 'generando' | 'listo' | 'error'
  readonly inicio: string | null
  readonly fin: string | null
  readonly error: string | null
  readonly intentos: number
}

export interface ParteMenuIA extends EtapaIA {
  /** The paths of the files that this part reads. */
  readonly archivos: readonly string[]
}

export interface PlanDeEtapas {
  readonly version: number
  readonly analizar: EtapaIA
  readonly menu: { readonly partes: readonly ParteMenuIA[] }
  readonly redactar: EtapaIA
}

export interface ColoresIA {
  readonly primario: string
  readonly secundario: string
  readonly acento: string
}

export interface ImagenIA {
  readonly archivo: string
  /** A type of section, "logo", or "descartar" for what should not be shown. */
  readonly uso: string
  readonly alt: string
  readonly razon: string
}

export interface PlatilloIA {
  readonly nombre: string
  readonly descripcion: string
  readonly precio: number | null
  readonly precio_texto: string
  readonly confianza: 'alta' | 'media' | 'baja'
  readonly foto: string | null
}

export interface CategoriaIA {
  readonly nombre: string
  readonly platillos: readonly PlatilloIA[]
}

export interface ContenidoIA {
  readonly hero?: { readonly kicker?: string; readonly title?: string; readonly subtitle?: string }
  readonly about?: {
    readonly title?: string
    readonly subtitle?: string
    readonly body?: string
    readonly values?: readonly { readonly title?: string; readonly text?: string }[]
  }
  readonly faq?: readonly { readonly q?: string; readonly a?: string }[]
  readonly seo?: { readonly title?: string; readonly description?: string }
}

export interface SeccionIA {
  readonly id: string
  readonly tipo: string
  readonly visible: boolean
  readonly datos: Readonly<Record<string, unknown>>
}

/** What a run has made. The screens add their own fields to it. */
export interface SitioGenerado {
  /** Another one for each site, and with each save of it. */
  readonly edicion: string
  readonly marca: {
    readonly colores: ColoresIA
    readonly tagline: string
    readonly tono: string
    readonly estilo_detectado: string
  }
  readonly tema: { readonly id: string; readonly modo: 'claro' | 'oscuro'; readonly razon: string }
  readonly contenido: ContenidoIA
  /** The same texts as the generator wrote them, also those in whose place the owner's own ones stayed. */
  readonly escrito: ContenidoIA
  readonly secciones: readonly SeccionIA[]
  readonly menu: { readonly categorias: readonly CategoriaIA[] }
  readonly imagenes: readonly ImagenIA[]
  readonly notas_para_dueno: readonly string[]
}
