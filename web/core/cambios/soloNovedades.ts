import type { Cambio } from '@/core/cambios/abrirCanal.ts'

/** Columns that change all the time and that no list shows: a driver's position comes every few seconds. */
const DE_PASO: Readonly<Record<string, readonly string[]>> = {
  delivery_assignments: ['current_lat', 'current_lng', 'location_updated_at'],
}

/** Calls `alCambiar` unless nothing but such columns has changed in the row. */
export function soloNovedades(tabla: string, alCambiar: (cambio: Cambio) => void): (cambio: Cambio) => void {
  const dePaso = DE_PASO[tabla]
  if (!dePaso) return alCambiar
  const conocidas = new Map<unknown, string>()
  return (cambio) => {
    const { new: fila } = cambio
    if (!('id' in fila)) return alCambiar(cambio)
    const resto = JSON.stringify(Object.entries(fila).filter(([columna]) => !dePaso.includes(columna)))
    if (conocidas.get(fila.id) === resto) return
    conocidas.set(fila.id, resto)
    alCambiar(cambio)
  }
}
