/** A record to write where the domain was bought. */
export interface RegistroDns {
  readonly tipo: string
  readonly nombre: string
  readonly valor: string
}

/** The record that proves whose a domain is; its value is this restaurant's alone. */
export interface RegistroTxt extends RegistroDns {
  /** For providers that do not add the domain by themselves. */
  readonly nombre_completo: string
}

interface RevisionDns {
  readonly ok: boolean
  readonly mensaje?: string
}

/** What the last look at a domain's records found. */
interface GuiaDominio {
  readonly dns: RevisionDns
  /** The site answers there. */
  readonly sitio: boolean
  /** The domain without `www`. */
  readonly raiz: {
    readonly aplica: boolean
    readonly ok: boolean
    readonly host: string
    readonly dns?: RevisionDns
    readonly http: boolean
    readonly pasos?: readonly string[]
    readonly registro?: RegistroDns
  }
  readonly proveedor?: {
    readonly nombre: string
    readonly pasos: readonly string[]
    readonly panel?: string
  }
}

export interface DominioSitio {
  readonly host: string
  /** "activo", "error", or anything else while it is being connected. */
  readonly estado: string
  readonly principal: boolean
  readonly verificado: boolean
  readonly error?: string
  readonly dns: { readonly tipo: string; readonly nombre: string; readonly destino: string }
  readonly propiedad?: { readonly verificada: boolean; readonly registro?: RegistroTxt }
  readonly guia?: GuiaDominio
}

export interface ListaDominios {
  /** Whether domains can be looked up at all. */
  readonly configurado: boolean
  readonly dominios: readonly DominioSitio[]
  /** Another host was connected than the one asked for. */
  readonly convertido?: { readonly de: string; readonly a: string }
}

/** Another restaurant has the domain in its list: whoever writes this record has it. */
export interface RetoDominio {
  readonly host: string
  readonly registro: RegistroTxt
}
