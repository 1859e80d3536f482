/**
 * Turns the height stored with a section into a CSS length, for the opening section or for a
 * banner. Whatever `esAlto` refuses falls back to "alto" for the first and "medio" for the second.
 */
type Alto = 'compacto' | 'medio' | 'alto' | 'pantalla'

const ALTOS_PORTADA: Readonly<Record<Alto, string>> = {
  compacto: 'min(56svh, 540px)',
  medio: 'min(72svh, 700px)',
  alto: 'min(88svh, 860px)',
  pantalla: '100svh',
}

const ALTOS_BANNER: Readonly<Record<Alto, string>> = {
  compacto: 'min(40svh, 380px)',
  medio: 'min(60svh, 560px)',
  alto: 'min(80svh, 760px)',
  pantalla: '100svh',
}

/** Least height of the page's opening section. */
export function altoPortada(alto: unknown): string {
  return ALTOS_PORTADA[esAlto(alto) ? alto : 'alto']
}

export function altoBanner(alto: unknown): string {
  return ALTOS_BANNER[esAlto(alto) ? alto : 'medio']
}

function esAlto(valor: unknown): valor is Alto {
  // Own keys only, so "toString" is refused. One table answers for both, as their keys are the
  // same.
  return typeof valor === 'string' && Object.hasOwn(ALTOS_PORTADA, valor)
}
