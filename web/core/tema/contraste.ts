import { hexARgb, hslARgb, normalizarHex, rgbAHex, rgbAHsl } from '@/core/tema/color.ts'

/** The least contrast at which text of normal size can be read by most people (WCAG 2, level AA). */
const CONTRASTE_DE_TEXTO = 4.5
/** Below this luminance white text reaches that contrast; above it, black text does. */
const LUMINANCIA_OSCURA = 0.18

/** Relative luminance by WCAG 2. */
export function luminancia(color: string): number {
  const { r, g, b } = hexARgb(color) ?? { r: 0, g: 0, b: 0 }
  const lineal = (canal: number) => {
    const c = canal / 255
    return c <= 0.03928 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
  }
  return 0.2126 * lineal(r) + 0.7152 * lineal(g) + 0.0722 * lineal(b)
}

export function contraste(a: string, b: string): number {
  const [uno, otro] = [luminancia(a), luminancia(b)]
  return (Math.max(uno, otro) + 0.05) / (Math.min(uno, otro) + 0.05)
}

/** Colour of text laid on a colour. */
export function colorTextoSobre(color: string): '#ffffff' | '#111111' {
  return contraste('#ffffff', color) >= contraste('#111111', color) ? '#ffffff' : '#111111'
}

/** The colour itself when it can be read on every background, else the nearest lighter or darker one that can. */
export function colorLegible(
  color: string,
  fondos: string | readonly string[],
  minimo = CONTRASTE_DE_TEXTO,
): string {
  const propio = normalizarHex(color) ?? '#000000'
  const sobre = [fondos].flat().flatMap((fondo) => normalizarHex(fondo) ?? [])
  const seLee = (candidato: string) => sobre.every((fondo) => contraste(candidato, fondo) >= minimo)
  if (seLee(propio)) return propio

  const { h, s, l } = rgbAHsl(hexARgb(propio) ?? { r: 0, g: 0, b: 0 })
  const media = sobre.reduce((suma, fondo) => suma + luminancia(fondo), 0) / sobre.length
  const extremo = media < LUMINANCIA_OSCURA ? 1 : 0
  for (let paso = 1; paso <= 100; paso++) {
    const candidato = rgbAHex(hslARgb({ h, s, l: l + ((extremo - l) * paso) / 100 }))
    if (seLee(candidato)) return candidato
  }
  return extremo === 1 ? '#ffffff' : '#000000'
}
