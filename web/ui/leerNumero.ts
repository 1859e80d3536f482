/**
 * The number that a typed text begins with; nothing typed is 0. `NaN` where there is none, and where a comma goes on:
 * "1,500" would else count as 1.
 */
export function leerNumero(texto: string): number {
  const [, numero = '', resto = ''] = /^\s*([-+]?(?:\d+\.?\d*|\.\d+)?)(.*)$/s.exec(texto) ?? []
  if (/^\s*,/.test(resto)) return Number.NaN
  return numero === '' && resto.trim() === '' ? 0 : Number(numero || 'x')
}

/** Whether each text says a number or nothing: only then may anything be sent. */
export function sonNumeros(...textos: readonly string[]): boolean {
  return textos.every((texto) => !Number.isNaN(leerNumero(texto)))
}

export const REVISA_LAS_CANTIDADES = 'Revisa las cantidades: los decimales van con punto, por ejemplo 1.5'
