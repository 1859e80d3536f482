export const mismosDatos = (uno: unknown, otro: unknown): boolean =>
  JSON.stringify(uno) === JSON.stringify(otro)

/** What is stored now, with what was changed in `editado` since it read `antes`. */
export function conCambios<Datos extends object>(registro: Datos, editado: Datos, antes: Datos): Datos {
  const datos = { ...registro }
  for (const clave of Object.keys({ ...registro, ...antes, ...editado }) as (keyof Datos)[]) {
    if (!mismosDatos(editado[clave], antes[clave])) datos[clave] = editado[clave]
  }
  return datos
}
