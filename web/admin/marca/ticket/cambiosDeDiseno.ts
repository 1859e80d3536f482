import type { SeccionTicket } from '@/printing/DisenoTicket.ts'

/** The sections with one of them a place further up (-1) or down (1); past either end it stays where it is. */
export function moverSeccion(
  orden: readonly SeccionTicket[],
  seccion: SeccionTicket,
  paso: 1 | -1,
): readonly SeccionTicket[] {
  const lugar = orden.indexOf(seccion)
  const vecina = orden[lugar + paso]
  return vecina ? orden.with(lugar, vecina).with(lugar + paso, seccion) : orden
}

/** The suggested tips with one of them added or taken away. */
export function alternarPropina(propinas: readonly number[], propina: number): readonly number[] {
  return propinas.includes(propina)
    ? propinas.filter((otra) => otra !== propina)
    : [...propinas, propina].toSorted((una, otra) => una - otra)
}
