/** `Map.groupBy`, which the oldest browsers that we serve lack. */
export function agruparPor<Cosa, Clave>(
  lista: readonly Cosa[],
  claveDe: (cosa: Cosa) => Clave,
): Map<Clave, Cosa[]> {
  const grupos = new Map<Clave, Cosa[]>()
  for (const cosa of lista) {
    const clave = claveDe(cosa)
    const grupo = grupos.get(clave)
    if (grupo) grupo.push(cosa)
    else grupos.set(clave, [cosa])
  }
  return grupos
}
