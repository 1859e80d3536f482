/** A value with the backend's ids in place of those that this device had made up, wherever in it they stand. */
export function traducirIds<Valor>(valor: Valor, mapa: Readonly<Record<string, string>>): Valor {
  const ids = new Map(Object.entries(mapa))
  return ids.size === 0 ? valor : (traducir(valor, ids) as Valor)
}

function traducir(valor: unknown, ids: ReadonlyMap<string, string>): unknown {
  if (typeof valor === 'string') return ids.get(valor) ?? valor
  if (Array.isArray(valor)) return valor.map((parte) => traducir(parte, ids))
  if (valor === null || typeof valor !== 'object') return valor
  return Object.fromEntries(Object.entries(valor).map(([campo, parte]) => [campo, traducir(parte, ids)]))
}
