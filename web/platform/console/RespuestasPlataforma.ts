/** What the console's functions answer. Times are time stamps, amounts are in the currency beside them. */
export interface RespuestasPlataforma {
  /**
   * llamarPlataforma takes a key of this interface as the name of the function to call and casts
   * the answer to the type beside it. Nothing is checked at run time: a field that the backend
   * names differently reads as undefined and raises no error here.
   */
  readonly plataforma_resumen: Resumen
  readonly plataforma_empresas: { readonly rows: readonly EmpresaListada[]; readonly total: number }
  /**
   * May be null, so a caller has to test it before reading any field.
   */
  readonly plataforma_empresa: FichaEmpresa | null
  readonly plataforma_verificar_dominio: null
  readonly plataforma_admins: readonly AdminPlataforma[]
  /** Whether the person has to make a new password first. */
  readonly plataforma_admin_agregar: boolean
  readonly plataforma_admin_quitar: null
  readonly plataforma_auditoria: readonly EntradaBitacora[]
}

/**
 * Amounts by currency, such as { MXN: 10, COP: 2000 }. They are listed side by side and never
 * added up, because a sum across currencies would mean nothing.
 */
export type MontosPorMoneda = Readonly<Record<string, number>>

interface Resumen {
  readonly empresas: number
  readonly sucursales: number
  readonly pedidos_30d: number
  readonly pedidos_total: number
  /**
   * A map, since the restaurants counted here may use different currencies.
   */
  readonly gmv_30d: MontosPorMoneda
  readonly gmv_total: MontosPorMoneda
  readonly altas_por_semana: readonly AltasDeSemana[]
  readonly sin_onboarding: number
}

export interface AltasDeSemana {
  /** The week's first day. */
  readonly semana: string
  readonly altas: number
}

export interface EmpresaListada {
  readonly id: string
  readonly name: string
  readonly slug: string
  readonly dueno_email: string | null
  readonly created_at: string
  /**
   * Null is allowed; fechaPlataforma writes it as a dash.
   */
  readonly ultima_actividad: string | null
  readonly sucursales: number
  readonly pedidos_30d: number
  /**
   * A plain number, unlike the summary's map: one restaurant has one currency, given in the field
   * below.
   */
  readonly gmv_30d: number
  readonly currency: string
}

export interface FichaEmpresa {
  readonly empresa: {
    readonly id: string
    readonly name: string
    readonly slug: string
    readonly status: 'active' | 'suspended' | 'cancelled'
    readonly created_at: string
    readonly country: string
    readonly currency: string
    readonly timezone: string
    /**
     * Null is possible here as well, so it needs a test before it is used as a date.
     */
    readonly onboarding_completed_at: string | null
  }
  readonly metricas: {
    readonly pedidos_30d: number
    /**
     * Carries no currency of its own; the only one in this answer is empresa.currency, which also
     * goes for the amounts of the branches.
     */
    readonly gmv_30d: number
    readonly pedidos_total: number
    readonly productos: number
    readonly clientes: number
    readonly ultimo_pedido: string | null
  }
  readonly usuarios: number
  readonly duenos: readonly {
    readonly user_id: string
    readonly nombre: string | null
    readonly rol: string
    readonly email: string
    readonly confirmado: boolean
    readonly ultimo_acceso: string | null
  }[]
  readonly sucursales: readonly {
    readonly id: string
    readonly nombre: string
    readonly activa: boolean
    readonly direccion: string | null
    readonly pedidos_30d: number
    readonly gmv_30d: number
  }[]
  readonly dominios: readonly DominioDeEmpresa[]
  readonly integraciones: readonly {
    readonly proveedor: string
    readonly activa: boolean
    /**
     * A flag only: the secret's value has no place in this type.
     */
    readonly con_secreto: boolean
  }[]
  /**
   * The same entries as plataforma_auditoria gives, so whatever shows the one can show the other.
   */
  readonly auditoria: readonly EntradaBitacora[]
}

export interface DominioDeEmpresa {
  readonly host: string
  readonly principal: boolean
  /** Since when; null for one that nobody has proved to be his. */
  readonly verificado: string | null
}

export interface AdminPlataforma {
  readonly user_id: string
  readonly nombre: string | null
  readonly email: string
  readonly desde: string
  readonly ultimo_acceso: string | null
}

export interface EntradaBitacora {
  readonly id: string
  /**
   * Looked up in etiquetasBitacora to get the name that is shown.
   */
  readonly action: string
  readonly target: string | null
  readonly company_id: string | null
  readonly empresa: string | null
  readonly slug: string | null
  /**
   * Absence comes in three forms: the whole object may be null, and each field may be missing or
   * null. Code that reads it has to bear all of them, as detallar does when it answers null with
   * an empty text.
   */
  readonly details: {
    readonly antes?: string | null
    readonly despues?: string | null
    readonly motivo?: string | null
  } | null
  /** Null for what the system did by itself. */
  readonly actor_email: string | null
  readonly created_at: string
}
