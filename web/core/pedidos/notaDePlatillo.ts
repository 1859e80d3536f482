/**
 * What the kitchen has to mind of a dish, without the protein or promotion that its name ends with: where most notes say
 * nothing new, cooks read over an allergy.
 */
export function notaDePlatillo(nombre: string, notas: string | null | undefined): string | null {
  if (!notas) return null
  const [, dicho, resto] = /^(?:Promoción: )?(.*?)(?: [·|] (.*))?$/s.exec(notas) ?? []
  const enElNombre = nombre.endsWith(`(${dicho})`) || nombre.endsWith(`(GRATIS - ${dicho})`)
  return enElNombre ? resto || null : notas
}
