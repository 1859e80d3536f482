// Where the sections of the menu stand in their list, in rem, so that only what is in sight has to be drawn.

export const ALTO_TITULO = 2.5
export const ALTO_FILA = 4.75
/** A section counts as the one in sight while its title is this near to the upper edge. */
const ORILLA = 3

interface SeccionUbicada<Seccion> {
  readonly seccion: Seccion
  readonly desde: number
  readonly filas: number
}

export function ubicarSecciones<Seccion extends { readonly productos: readonly unknown[] }>(
  secciones: readonly Seccion[],
  columnas: number,
): readonly SeccionUbicada<Seccion>[] {
  let desde = 0
  return secciones.map((seccion) => {
    const ubicada = { seccion, desde, filas: Math.ceil(seccion.productos.length / columnas) }
    desde += ALTO_TITULO + ubicada.filas * ALTO_FILA
    return ubicada
  })
}

/** The section that somebody reads who has scrolled the list this far. */
export function seccionALaVista<Seccion>(
  ubicadas: readonly SeccionUbicada<Seccion>[],
  desplazado: number,
): Seccion | undefined {
  return (ubicadas.findLast(({ desde }) => desde <= desplazado + ORILLA) ?? ubicadas[0])?.seccion
}

/** The rows of a section between two heights of the list; the last one is not among them. */
export function filasEntre(
  { desde, filas }: Pick<SeccionUbicada<unknown>, 'desde' | 'filas'>,
  arriba: number,
  abajo: number,
): readonly [number, number] {
  const fila = (altura: number) => (altura - desde - ALTO_TITULO) / ALTO_FILA
  const dentro = (numero: number) => Math.min(Math.max(numero, 0), filas)
  return [dentro(Math.floor(fila(arriba))), dentro(Math.ceil(fila(abajo)))]
}
