import type { Azar, Dibujo } from './trazo.ts'

export interface Escena {
  readonly fondo: string
  /** The table's colour under things that are seen from the side. */
  readonly mesa?: string
  readonly dibujo: Dibujo
}

/** The pictures of a menu by the addresses of its dishes. */
export type Recetario = Readonly<Record<string, (azar: Azar) => Escena>>

export function lienzo(ancho: number, alto: number, { fondo, mesa, dibujo }: Escena): string {
  const suelo = mesa
    ? `<rect x="${-ancho / 2}" y="${alto * 0.16}" width="${ancho}" height="${alto * 0.34}" fill="${mesa}"/>`
    : ''
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${ancho}" height="${alto}" viewBox="${-ancho / 2} ${-alto / 2} ${ancho} ${alto}">
<defs><filter id="suave" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="16"/></filter></defs>
<rect x="${-ancho / 2}" y="${-alto / 2}" width="${ancho}" height="${alto}" fill="${fondo}"/>${suelo}${dibujo}</svg>`
}
