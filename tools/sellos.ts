import type { Guion } from '../server/database/migraciones.ts'

/** The hash of each released script, by the name of its file. */
export type Sellos = Readonly<Record<string, string>>

/** What keeps a database made by released scripts from being opened with these ones, and which have no seal yet. */
export function revisarSellos(
  sellos: Sellos,
  guiones: readonly Guion[],
): { faltas: string[]; nuevos: Sellos } {
  const faltas: string[] = []
  const nuevos: Record<string, string> = {}
  const sueltos = new Set(Object.keys(sellos))
  for (const { archivo, huella, registro, version } of guiones) {
    sueltos.delete(archivo)
    const gemelo = guiones.find(
      (otro) => otro.registro === registro && otro.version === version && otro.archivo < archivo,
    )
    if (gemelo) faltas.push(`${archivo} has the number of ${gemelo.archivo}, and databases keep one by each`)
    const posteriores = guiones.filter((otro) => otro.registro === registro && otro.archivo > archivo)
    if (!(archivo in sellos)) {
      nuevos[archivo] = huella
      const sellado = posteriores.find((otro) => otro.archivo in sellos)
      if (sellado)
        faltas.push(`${archivo} would come before ${sellado.archivo}, which databases have: number it after`)
    } else if (sellos[archivo] !== huella) {
      faltas.push(
        `${archivo} has changed, and databases made with it would not open: write the change as a new file`,
      )
    }
  }
  for (const archivo of sueltos)
    faltas.push(
      `${archivo} is missing, and databases made with it would not open: if it has landed since, rebase on main`,
    )
  return { faltas, nuevos }
}
