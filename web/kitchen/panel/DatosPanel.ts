/**
 * What identifies a round, shared by the late and the open lists, so one component can name a row
 * of either.
 */
interface RondaDelDia {
  readonly ronda: string
  readonly folio: string | null
  readonly order_type: string
  readonly is_takeaway: boolean
  readonly source: string
  readonly table_number: number | null
  readonly creado_en: string
}

/** One day of a kitchen, as `cocina_panel` adds it up. Averages are null where nothing was finished. */
export interface DatosPanel {
  /**
   * The limit in minutes: the panel puts it in its headings and turns a waiting round red on
   * reaching it.
   */
  readonly minutos_rojo: number
  readonly comandas: number
  readonly terminadas: number
  readonly en_curso: number
  readonly a_tiempo: number
  readonly promedio_min: number | null
  readonly por_hora: readonly {
    readonly hora: number
    readonly comandas: number
    readonly promedio_min: number | null
  }[]
  readonly areas: readonly {
    readonly nombre: string
    readonly platillos: number
    readonly promedio_min: number | null
  }[]
  readonly tardadas: readonly (RondaDelDia & { readonly minutos: number })[]
  /**
   * Carries dishes left instead of minutes, because the wait is still growing and is counted on
   * screen.
   */
  readonly abiertas: readonly (RondaDelDia & { readonly pendientes: number })[]
}
