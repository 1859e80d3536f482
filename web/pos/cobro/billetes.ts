const CIFRAS = [1, 2, 5]

/** Four notes, as they are printed everywhere, from the first that is worth at least so much: 100, 200, 500, 1000. */
export function billetes(desde: number): readonly number[] {
  const ceros = 10 ** Math.floor(Math.log10(desde))
  return [1, 10, 100, 1000]
    .flatMap((veces) => CIFRAS.map((cifra) => cifra * ceros * veces))
    .filter((billete) => billete >= desde)
    .slice(0, 4)
}
