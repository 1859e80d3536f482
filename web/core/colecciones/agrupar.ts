/** `Map.groupBy`, which the browsers of older tablets do not have. */
export function agrupar<Cosa, Clave>(
  cosas: Iterable<Cosa>,
  claveDe: (cosa: Cosa) => Clave,
): Map<Clave, [Cosa, ...Cosa[]]> {
  const grupos = new Map<Clave, [Cosa, ...Cosa[]]>()
  for (const cosa of cosas) {
    const clave = claveDe(cosa)
    const grupo = grupos.get(clave)
    if (grupo) grupo.push(cosa)
    else grupos.set(clave, [cosa])
  }
  return grupos
}
