/*
 * Holds the rules of unpaid consumption as plain functions and tables, without React or backend
 * calls. A selection maps product ids to amounts; cambiarCantidad makes a new one for each step,
 * elegidos turns it into the items to send, and queFalta decides whether a written record is
 * complete. Records read back are summed by sumarConsumos and comidaPorPersona. The table of kinds
 * supplies both the texts on screen and the rule on reasons.
 */
import type { Fila } from '@/core/backend/Fila.ts'
import { normalizarBusqueda } from '@/core/texto/normalizarBusqueda.ts'

// What leaves the kitchen without being charged.

export type TipoConsumo = Fila<'internal_consumption'>['kind']

/**
 * leerConsumos selects these columns by name in a string, so a field added here has to be added
 * there too.
 */
export type Consumo = Pick<
  Fila<'internal_consumption'>,
  | 'id'
  | 'branch_id'
  | 'fecha'
  | 'kind'
  | 'product_name'
  | 'quantity'
  | 'unit_price'
  | 'unit_cost'
  | 'person_name'
  | 'reason'
  | 'created_at'
  | 'registro'
>

interface DatosTipo {
  readonly nombre: string
  readonly corto: string
  readonly ayuda: string
  readonly persona: string
  /** What to write as the reason; without one the reason may be left out. */
  readonly ejemploMotivo?: string
}

/**
 * Being a Record over the kinds, it does not compile if one is missing. Giving a kind an
 * ejemploMotivo is also what makes its reason compulsory in queFalta.
 */
export const TIPOS_CONSUMO: Readonly<Record<TipoConsumo, DatosTipo>> = {
  personal: {
    nombre: 'Comida de personal',
    corto: 'Comida de personal',
    ayuda: 'Lo que come o toma alguien del equipo.',
    persona: '¿Quién se lo comió?',
  },
  cortesia: {
    nombre: 'Cortesía a cliente',
    corto: 'Cortesía',
    ayuda: 'Algo que se regala a un cliente.',
    persona: '¿Quién la autorizó?',
    ejemploMotivo: 'Ej. cliente esperó de más',
  },
  merma: {
    nombre: 'Merma',
    corto: 'Merma',
    ayuda: 'Se cayó, salió mal o se echó a perder.',
    persona: '¿Quién lo reporta?',
    ejemploMotivo: 'Ej. se cayó al emplatar',
  },
  prueba: {
    nombre: 'Prueba de cocina',
    corto: 'Prueba',
    ayuda: 'Platillo hecho para probar o capacitar.',
    persona: '¿Quién lo preparó?',
  },
}

/**
 * The order on screen, for both the buttons and the weekly figures. The compiler does not ask for
 * completeness here, so a kind left out would appear in neither.
 */
export const ORDEN_TIPOS: readonly TipoConsumo[] = ['personal', 'cortesia', 'merma', 'prueba']

export interface Platillo {
  readonly id: string
  readonly name: string
  readonly price: number
}

/** How many of each product, by its id. */
export type Seleccion = Readonly<Record<string, number>>

export interface ConsumoEscrito {
  readonly tipo: TipoConsumo
  readonly persona: string
  readonly motivo: string
  readonly seleccion: Seleccion
}

export function cambiarCantidad(seleccion: Seleccion, id: string, cambio: 1 | -1): Seleccion {
  // Copies instead of changing in place, so React sees a new object. The amount never drops below
  // 0, and a dish at 0 keeps its key; for that reason readers test the amount and not the presence
  // of the key.
  return { ...seleccion, [id]: Math.max(0, (seleccion[id] ?? 0) + cambio) }
}

export function elegidos(seleccion: Seleccion): { readonly product_id: string; readonly quantity: number }[] {
  return Object.entries(seleccion)
    .filter(([, cantidad]) => cantidad > 0)
    .map(([product_id, quantity]) => ({ product_id, quantity }))
}

/**
 * Gives the first thing missing, or null when the record is complete. Text of only spaces counts
 * as missing. The form moves the focus by the same order, so the two have to change together.
 */
export function queFalta({ tipo, persona, motivo, seleccion }: ConsumoEscrito): string | null {
  if (!persona.trim()) return 'Escribe el nombre de la persona'
  if (TIPOS_CONSUMO[tipo].ejemploMotivo && !motivo.trim()) return 'Escribe el motivo'
  return elegidos(seleccion).length > 0 ? null : 'Elige al menos un platillo'
}

export function buscarPlatillos(platillos: readonly Platillo[], texto: string): Platillo[] {
  // Both sides are normalized, or a search without accents would miss an accented name. An empty
  // search is contained in every name and so gives the first 40 dishes.
  const buscado = normalizarBusqueda(texto.trim())
  return platillos.filter(({ name }) => normalizarBusqueda(name).includes(buscado)).slice(0, 40)
}

interface SumaConsumos {
  readonly piezas: number
  /** What the dishes would have brought at menu price. */
  readonly valor: number
  /** What the dishes with a recipe cost. */
  readonly costo: number
}

export function sumarConsumos(consumos: readonly Consumo[]): SumaConsumos {
  // A null from porPieza counts as 0: with 3 pieces costing 20 each and 4 of unknown cost, the
  // cost is 60, while all 7 count as pieces.
  const sumar = (porPieza: (consumo: Consumo) => number | null) =>
    consumos.reduce((suma, consumo) => suma + consumo.quantity * (porPieza(consumo) ?? 0), 0)
  return {
    piezas: sumar(() => 1),
    valor: sumar(({ unit_price }) => unit_price),
    costo: sumar(({ unit_cost }) => unit_cost),
  }
}

/** What each of the staff ate, at menu price, the most first. */
export function comidaPorPersona(consumos: readonly Consumo[]): { persona: string; valor: number }[] {
  // Grouped by the exact name as written, so two spellings of one name make two people.
  const valores = new Map<string, number>()
  for (const { kind, person_name, quantity, unit_price } of consumos) {
    if (kind !== 'personal') continue
    // Three pieces at 50 and later one at 40 give the same person 190.
    valores.set(person_name, (valores.get(person_name) ?? 0) + quantity * unit_price)
  }
  return [...valores]
    .map(([persona, valor]) => ({ persona, valor }))
    .sort((una, otra) => otra.valor - una.valor)
}
