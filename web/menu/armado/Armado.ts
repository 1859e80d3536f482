/** One group of choices of a product that the buyer puts together; its category tells it from the others. */
export interface ReglaArmado {
  readonly category_id: string
  readonly nombre: string
  /** How many units have to be chosen. */
  readonly cantidad: number
  readonly orden: number
  /** The products allowed of the category; none named allows all. */
  readonly productos: readonly string[] | null
}

export interface OpcionArmado {
  readonly clave: string
  readonly product_id: string
  readonly protein_id?: string
  readonly nombre: string
  readonly category_id: string
  /** Branches in which it is sold out today. */
  readonly no_disponible_en: readonly string[]
}

/** One unit of what was chosen. */
export type PiezaArmada = { readonly product_id: string; readonly protein_id?: string }

/** A finished choice: in the words that the kitchen reads, and by itself, for the stock. */
export interface ArmadoElegido {
  readonly texto: string
  readonly piezas: readonly PiezaArmada[]
}

/** How many of each option are chosen, by its `clave`; never 0. */
export type EleccionArmado = Readonly<Record<string, number>>

export interface Armado {
  readonly reglas: readonly ReglaArmado[]
  readonly opciones: readonly OpcionArmado[]
}

export function opcionesDe(
  { category_id }: ReglaArmado,
  opciones: readonly OpcionArmado[],
): readonly OpcionArmado[] {
  return opciones.filter((opcion) => opcion.category_id === category_id)
}

export function elegidosDe(
  regla: ReglaArmado,
  opciones: readonly OpcionArmado[],
  eleccion: EleccionArmado,
): number {
  return opcionesDe(regla, opciones).reduce((suma, { clave }) => suma + (eleccion[clave] ?? 0), 0)
}

/** What has run out since it was chosen does not count any more. */
export function estadoArmado(
  { reglas, opciones }: Armado,
  eleccion: EleccionArmado,
): { readonly total: number; readonly elegidos: number; readonly completo: boolean } {
  const total = reglas.reduce((suma, { cantidad }) => suma + cantidad, 0)
  const elegidos = reglas.reduce((suma, regla) => suma + elegidosDe(regla, opciones, eleccion), 0)
  return { total, elegidos, completo: total > 0 && elegidos === total }
}

/** One more or one less. Where only one may be chosen, another one takes its place. */
export function cambiarEleccion(
  regla: ReglaArmado,
  opciones: readonly OpcionArmado[],
  eleccion: EleccionArmado,
  clave: string,
  cambio: 1 | -1,
): EleccionArmado {
  const siguiente: Record<string, number> = { ...eleccion, [clave]: (eleccion[clave] ?? 0) + cambio }
  if (cambio === 1 && regla.cantidad === 1) {
    for (const otra of opcionesDe(regla, opciones)) if (otra.clave !== clave) delete siguiente[otra.clave]
  }
  if ((siguiente[clave] ?? 0) <= 0) delete siguiente[clave]
  return siguiente
}

/** What the kitchen reads: "Rollos: A, A, B · Bebida: C". */
export function textoArmado(
  reglas: readonly ReglaArmado[],
  opciones: readonly OpcionArmado[],
  eleccion: EleccionArmado,
): string {
  return reglas
    .map((regla) => {
      const nombres = opcionesDe(regla, opciones).flatMap(({ clave, nombre }) =>
        Array.from({ length: eleccion[clave] ?? 0 }, () => nombre),
      )
      return `${regla.nombre}: ${nombres.join(', ')}`
    })
    .join(' · ')
}

/** One entry for each chosen unit. */
export function eleccionArmado(opciones: readonly OpcionArmado[], eleccion: EleccionArmado): PiezaArmada[] {
  return opciones.flatMap(({ clave, product_id, protein_id }) =>
    Array.from({ length: eleccion[clave] ?? 0 }, () => ({ product_id, ...(protein_id && { protein_id }) })),
  )
}
