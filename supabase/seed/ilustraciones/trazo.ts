/** A piece of a drawing: SVG elements around the origin, to be put in their place by `en`. */
export type Dibujo = string

export interface Punto {
  readonly x: number
  readonly y: number
}

/** Random numbers that are the same on every machine: a picture changes only when its recipe does. */
export class Azar {
  #estado = 2_166_136_261

  constructor(semilla: string) {
    // The loop walks whole code points, as `codePointAt` reads them. Each is mixed into the state
    // and multiplied in 32 bits, so the order of the letters counts as well.
    for (const letra of semilla) {
      this.#estado = Math.imul(this.#estado ^ (letra.codePointAt(0) ?? 0), 16_777_619)
    }
  }

  /**
   * Every call moves the state on, so one draw more or less changes all that follow from the same
   * instance.
   */
  uno(): number {
    this.#estado = (this.#estado + 0x6d2b79f5) | 0
    let t = Math.imul(this.#estado ^ (this.#estado >>> 15), 1 | this.#estado)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    // The shift by zero makes the value unsigned, at most 4,294,967,295, so the result can be 0
    // but never reaches 1. `elegir` relies on that to stay within its list.
    return ((t ^ (t >>> 14)) >>> 0) / 4_294_967_296
  }

  entre(desde: number, hasta: number): number {
    return desde + (hasta - desde) * this.uno()
  }

  elegir<T>(opciones: readonly [T, ...T[]]): T {
    return opciones[Math.floor(this.uno() * opciones.length)] ?? opciones[0]
  }
}

/**
 * One decimal keeps the markup short: 12.345 becomes 12.3.
 */
const n = (valor: number): string => String(Math.round(valor * 10) / 10)

/**
 * SVG applies the list from right to left: the content is scaled, then turned around its own
 * origin, then moved. The place is therefore affected by neither turn nor scale.
 */
export function en(x: number, y: number, contenido: Dibujo, giro = 0, escala = 1): Dibujo {
  const vuelta = giro ? ` rotate(${n(giro)})` : ''
  // Three decimals here, because `n` would turn a scale of 1.16 into 1.2.
  const medida = escala === 1 ? '' : ` scale(${Math.round(escala * 1000) / 1000})`
  return `<g transform="translate(${n(x)} ${n(y)})${vuelta}${medida}">${contenido}</g>`
}

export function forma(d: string, color: string, extra = ''): Dibujo {
  return `<path d="${d}" fill="${color}" ${extra}/>`
}

export function linea(d: string, color: string, grueso: number, extra = ''): Dibujo {
  return `<path d="${d}" fill="none" stroke="${color}" stroke-width="${n(grueso)}" stroke-linecap="round" stroke-linejoin="round" ${extra}/>`
}

export function elipse(rx: number, ry: number, color: string, extra = ''): Dibujo {
  return `<ellipse rx="${n(rx)}" ry="${n(ry)}" fill="${color}" ${extra}/>`
}

export const disco = (r: number, color: string, extra = ''): Dibujo => elipse(r, r, color, extra)

export function caja(ancho: number, alto: number, radio: number, color: string, extra = ''): Dibujo {
  return `<rect x="${n(-ancho / 2)}" y="${n(-alto / 2)}" width="${n(ancho)}" height="${n(alto)}" rx="${n(radio)}" fill="${color}" ${extra}/>`
}

/** A closed soft curve through the points. */
export function curva(puntos: readonly Punto[]): string {
  // Indexes wrap around, so -1 is the last point and the curve closes without a corner.
  const punto = (i: number): Punto => puntos[(i + puntos.length) % puntos.length] ?? { x: 0, y: 0 }
  const tramos = puntos.map((_, i) => {
    const [a, b, c, d] = [punto(i - 1), punto(i), punto(i + 1), punto(i + 2)]
    // The handle runs parallel to the line between the two neighbours, a sixth as long: neighbours
    // at x 0 and 60 give 10. The piece before arrives along the same line, which keeps the joint
    // smooth.
    const salida = { x: b.x + (c.x - a.x) / 6, y: b.y + (c.y - a.y) / 6 }
    const llegada = { x: c.x - (d.x - b.x) / 6, y: c.y - (d.y - b.y) / 6 }
    return `C${n(salida.x)} ${n(salida.y)} ${n(llegada.x)} ${n(llegada.y)} ${n(c.x)} ${n(c.y)}`
  })
  return `M${n(punto(0).x)} ${n(punto(0).y)}${tramos.join('')}Z`
}

/** The outline of something made by hand: an ellipse whose edge wavers by a share of its radius. */
export function mancha(azar: Azar, rx: number, ry: number, vaiven = 0.08, puntas = 9): string {
  // Turns the whole ring of points by part of one step, so that shapes with equal counts do not
  // have their bumps in the same places.
  const desfase = azar.entre(0, 1)
  return curva(
    Array.from({ length: puntas }, (_, i) => {
      const angulo = ((i + desfase) / puntas) * Math.PI * 2
      const alcance = 1 + azar.entre(-vaiven, vaiven)
      return { x: Math.cos(angulo) * rx * alcance, y: Math.sin(angulo) * ry * alcance }
    }),
  )
}

/** Points strewn over an ellipse, evenly enough that none hides another. */
export function esparcir(azar: Azar, cuantos: number, rx: number, ry = rx): Punto[] {
  const puntos: Punto[] = []
  for (let i = 0; i < cuantos; i++) {
    let mejor: Punto = { x: 0, y: 0 }
    // Below any distance, so the first try is always taken. Of twelve tries, the one farthest from
    // its nearest neighbour stays.
    let holgura = -1
    for (let intento = 0; intento < 12; intento++) {
      const angulo = azar.entre(0, Math.PI * 2)
      // The root spreads points evenly over the area: a draw of 0.25 gives half the radius, which
      // encloses a quarter of the disc.
      const radio = Math.sqrt(azar.uno())
      const punto = { x: Math.cos(angulo) * rx * radio, y: Math.sin(angulo) * ry * radio }
      // With no points yet, the 1e9 stands in for the distance and the first try wins, since later
      // ones only tie.
      const cercania = Math.min(...puntos.map((otro) => Math.hypot(otro.x - punto.x, otro.y - punto.y)), 1e9)
      if (cercania > holgura) [mejor, holgura] = [punto, cercania]
    }
    puntos.push(mejor)
  }
  return puntos
}

/** The same piece around a centre. */
export function rueda(cuantos: number, radio: number, pieza: (i: number) => Dibujo, inicio = -90): Dibujo {
  return Array.from({ length: cuantos }, (_, i) => {
    const grados = inicio + (360 / cuantos) * i
    const angulo = (grados * Math.PI) / 180
    // The extra 90 degrees make the top of each piece face outwards; the one at -90, straight
    // above the centre, is not turned.
    return en(Math.cos(angulo) * radio, Math.sin(angulo) * radio, pieza(i), grados + 90)
  }).join('')
}

export const repetir = (cuantos: number, pieza: (i: number) => Dibujo): Dibujo =>
  Array.from({ length: cuantos }, (_, i) => pieza(i)).join('')
