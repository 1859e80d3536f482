import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { localeEmpresa } from '@/core/empresa/empresaActual.ts'
import { escribirNumero } from '@/ui/leerNumero.ts'

// Stock is kept in the ingredient's own unit. Grams and millilitres are typed and read as kilograms and litres.

interface UnidadCaptura {
  readonly etiqueta: string
  /** How many of the ingredient's own units this unit holds. */
  readonly factor: number
}

const GRANDES: Readonly<Record<string, string>> = { g: 'kg', ml: 'L' }

/** The units in which an ingredient can be typed; a new line starts with the first. */
export function unidadesCaptura(unidad?: string | null): readonly [UnidadCaptura, ...UnidadCaptura[]] {
  const propia = { etiqueta: unidad || 'pza', factor: 1 }
  const grande = GRANDES[propia.etiqueta]
  return grande ? [{ etiqueta: grande, factor: 1000 }, propia] : [propia]
}

/** The factor of the unit that a line names; one that its ingredient does not have gives way to the first. */
export function factorDe(unidad: string | null | undefined, etiqueta: string): number {
  const unidades = unidadesCaptura(unidad)
  return (unidades.find((una) => una.etiqueta === etiqueta) ?? unidades[0]).factor
}

/** What each unit that is the multiple of another holds of it. Pieces have three names. */
const EN_MENORES: Readonly<Record<string, readonly [unidad: string, cuanto: number]>> = {
  kg: ['g', 1000],
  L: ['ml', 1000],
  hoja: ['pza', 1],
  unidad: ['pza', 1],
}

/** The same quantity in another unit; null between units that measure different things. */
export function enOtraUnidad(cantidad: number, de: string, a: string): number | null {
  const [menor, tiene] = EN_MENORES[de] ?? [de, 1]
  const [suya, suyos] = EN_MENORES[a] ?? [a, 1]
  return menor === suya ? comoSeGuarda((cantidad * tiene) / suyos) : null
}

/** Stock as people say it: from 1,000 g on in kilograms. */
export function formatearCantidad(cantidad: unknown, unidad: string): string {
  return escribir(cantidad, unidad, 2)
}

/** To the last gram: people cook by it, and movements have to add up. */
export function formatearMedida(cantidad: unknown, unidad: string): string {
  return escribir(cantidad, unidad, 4)
}

function escribir(cantidad: unknown, unidad: string, decimales: number): string {
  const valor = comoNumero(cantidad)
  const grande = Math.abs(valor) >= 1000 ? GRANDES[unidad] : undefined
  const texto = new Intl.NumberFormat(localeEmpresa(), { maximumFractionDigits: decimales }).format(
    grande ? valor / 1000 : valor,
  )
  return `${texto} ${grande ?? unidad}`.trim()
}

export function formatearCostoUnidad(costo: unknown, unidad: string): string {
  const { etiqueta, factor } = unidadesCaptura(unidad)[0]
  return `${formatearImporte(comoNumero(costo) * factor)}/${etiqueta}`
}

/** Rounds as the backend stores it: otherwise three times 0.1 would be more than the 0.3 that there are. */
export function comoSeGuarda(cantidad: number): number {
  return Number(cantidad.toFixed(4))
}

/** A stored quantity as it is offered for correction, in the first unit: 2500 g as "2.5". */
export function cantidadPorEditar(cantidad: number, unidad?: string | null): string {
  return escribirNumero(Number((cantidad / unidadesCaptura(unidad)[0].factor).toFixed(3)))
}

function comoNumero(valor: unknown): number {
  return Number(valor) || 0
}
