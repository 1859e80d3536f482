import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'

/** One row for each day, hour, method or channel, whichever branches it came from. They stay in the order they came in. */
export function sumarSucursales<Venta extends { readonly branch_id: string }>(
  ventas: readonly Venta[],
  clave: Exclude<keyof Venta, 'branch_id'>,
): Omit<Venta, 'branch_id'>[] {
  const sumas = new Map<unknown, Record<string, unknown>>()
  for (const { branch_id: _, ...venta } of ventas) {
    const nombre = (venta as Record<PropertyKey, unknown>)[clave]
    const suma = sumas.get(nombre)
    if (!suma) {
      sumas.set(nombre, { ...venta })
      continue
    }
    for (const [campo, valor] of Object.entries(venta)) {
      if (campo === clave) continue
      if (typeof valor === 'number') suma[campo] = redondearCentavos(Number(suma[campo]) + valor)
      else suma[campo] ||= valor
    }
  }
  return [...sumas.values()] as Omit<Venta, 'branch_id'>[]
}
