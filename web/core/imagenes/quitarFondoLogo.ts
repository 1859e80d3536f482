interface Recorte {
  readonly x: number
  readonly y: number
  readonly ancho: number
  readonly alto: number
}

const ALFA_OPACO = 250
const ALFA_VISIBLE = 12
/** Distances between two colours. */
const ESQUINAS_IGUALES = 30
const ES_FONDO = 40
const ES_FONDO_PURO = 14
/** From this brightness on, of 255, a colour is lost on a white page. */
const CLARO = 200
/** Of what is left of a logo; the rest is its outline. */
const CASI_TODO = 0.8

/**
 * Makes the plain background around a logo transparent, in place. What the logo encloses stays: only what touches the
 * edge of the picture is its background. A picture without a plain background is left as it is, and so are white letters on a
 * dark ground: without it nobody would read them.
 */
export function quitarFondoLogo(
  px: Uint8ClampedArray,
  ancho: number,
  alto: number,
): { cambio: boolean; recorte: Recorte } {
  const igual = { cambio: false, recorte: { x: 0, y: 0, ancho, alto } }
  if (ancho < 3 || alto < 3) return igual
  const canal = (punto: number, cual: number) => px[punto * 4 + cual] ?? 0
  const esquinas = [0, ancho - 1, (alto - 1) * ancho, alto * ancho - 1]
  if (esquinas.some((esquina) => canal(esquina, 3) < ALFA_OPACO)) {
    return { cambio: false, recorte: recorteVisible(px, ancho, alto) }
  }
  const medio = (cual: number) =>
    Math.round(esquinas.reduce((suma, esquina) => suma + canal(esquina, cual), 0) / 4)
  const [rojo, verde, azul] = [medio(0), medio(1), medio(2)]
  const distancia = (punto: number) =>
    Math.sqrt((canal(punto, 0) - rojo) ** 2 + (canal(punto, 1) - verde) ** 2 + (canal(punto, 2) - azul) ** 2)
  if (esquinas.some((esquina) => distancia(esquina) > ESQUINAS_IGUALES)) return igual

  const brillo = (r: number, v: number, a: number) => 0.299 * r + 0.587 * v + 0.114 * a
  const entero = brillo(rojo, verde, azul) < CLARO ? px.slice() : null
  const visto = new Uint8Array(ancho * alto)
  const pendientes = new Uint32Array(ancho * alto)
  let cuantos = 0
  let cambio = false
  const visitar = (punto: number) => {
    if (visto[punto]) return
    visto[punto] = 1
    if (distancia(punto) <= ES_FONDO) pendientes[cuantos++] = punto
  }
  for (let x = 0; x < ancho; x++) {
    visitar(x)
    visitar((alto - 1) * ancho + x)
  }
  for (let y = 0; y < alto; y++) {
    visitar(y * ancho)
    visitar(y * ancho + ancho - 1)
  }
  while (cuantos > 0) {
    const punto = pendientes[--cuantos] ?? 0
    // Between background and logo lies a soft edge, which becomes half transparent.
    const lejania = (distancia(punto) - ES_FONDO_PURO) / (ES_FONDO - ES_FONDO_PURO)
    const alfa = Math.round(255 * Math.max(0, lejania))
    if (alfa < canal(punto, 3)) {
      px[punto * 4 + 3] = alfa
      cambio = true
    }
    const x = punto % ancho
    if (x > 0) visitar(punto - 1)
    if (x < ancho - 1) visitar(punto + 1)
    if (punto >= ancho) visitar(punto - ancho)
    if (punto < (alto - 1) * ancho) visitar(punto + ancho)
  }
  if (entero && seBorra()) {
    px.set(entero)
    return igual
  }
  return cambio ? { cambio, recorte: recorteVisible(px, ancho, alto) } : igual

  function seBorra(): boolean {
    let [quedan, claros] = [0, 0]
    for (let punto = 0; punto < ancho * alto; punto++) {
      if (canal(punto, 3) <= ALFA_VISIBLE) continue
      quedan++
      if (brillo(canal(punto, 0), canal(punto, 1), canal(punto, 2)) >= CLARO) claros++
    }
    return claros > quedan * CASI_TODO
  }
}

/** Where something is to be seen, with a narrow margin; all of the picture where nothing is. */
export function recorteVisible(px: Uint8ClampedArray, ancho: number, alto: number): Recorte {
  let [izquierda, arriba, derecha, abajo] = [ancho, alto, -1, -1]
  for (let punto = 0; punto < ancho * alto; punto++) {
    if ((px[punto * 4 + 3] ?? 0) <= ALFA_VISIBLE) continue
    const x = punto % ancho
    const y = Math.floor(punto / ancho)
    izquierda = Math.min(izquierda, x)
    derecha = Math.max(derecha, x)
    arriba = Math.min(arriba, y)
    abajo = y
  }
  if (derecha < 0) return { x: 0, y: 0, ancho, alto }
  const margen = Math.round(Math.max(ancho, alto) * 0.02)
  const x = Math.max(0, izquierda - margen)
  const y = Math.max(0, arriba - margen)
  return {
    x,
    y,
    ancho: Math.min(ancho, derecha + margen + 1) - x,
    alto: Math.min(alto, abajo + margen + 1) - y,
  }
}

/** `quitarFondoLogo` for a canvas, cut to what is visible; gives a new canvas where something changed. */
export function limpiarFondoLogo(lienzo: HTMLCanvasElement): { canvas: HTMLCanvasElement; cambio: boolean } {
  const { width, height } = lienzo
  const pincel = lienzo.getContext('2d', { willReadFrequently: true })
  const sinCambio = { canvas: lienzo, cambio: false }
  if (!pincel) return sinCambio
  const pixeles = pincel.getImageData(0, 0, width, height)
  const { cambio, recorte } = quitarFondoLogo(pixeles.data, width, height)
  if (!cambio && recorte.ancho === width && recorte.alto === height) return sinCambio
  pincel.putImageData(pixeles, 0, 0)
  const limpio = document.createElement('canvas')
  limpio.width = recorte.ancho
  limpio.height = recorte.alto
  limpio.getContext('2d')?.drawImage(lienzo, -recorte.x, -recorte.y)
  return { canvas: limpio, cambio: true }
}
