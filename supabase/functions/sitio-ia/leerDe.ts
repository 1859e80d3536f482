/** Readers for what came from outside as JSON: they never fail and never pass on more than was asked for. */

export const textoDe = (valor: unknown, largo: number): string =>
  typeof valor === 'string' ? valor.trim().slice(0, largo).trim() : ''

export const listaDe = (valor: unknown): readonly unknown[] => (Array.isArray(valor) ? valor : [])

export const unoDe = <Opcion extends string>(valor: unknown, opciones: readonly Opcion[]): Opcion | null =>
  opciones.find((opcion) => opcion === valor) ?? null

export const campos = (valor: unknown): Readonly<Record<string, unknown>> =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor)
    ? (valor as Readonly<Record<string, unknown>>)
    : {}
