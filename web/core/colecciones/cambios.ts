// Documents that several people edit: what somebody changed goes into what is stored by now, and undoes nothing else.

type Objeto = Readonly<Record<string, unknown>>

const esObjeto = (dato: unknown): dato is Objeto =>
  typeof dato === 'object' && dato !== null && !Array.isArray(dato)

export const mismosDatos = (uno: unknown, otro: unknown): boolean =>
  JSON.stringify(uno) === JSON.stringify(otro)

/** What is stored now, with what was changed in `editado` since it read `antes`; a list is one value. */
export function conCambios<Datos extends object>(registro: Datos, editado: Datos, antes: Datos): Datos {
  const datos: Record<string, unknown> = { ...(registro as Objeto) }
  const [suyos, mios, leidos] = [registro as Objeto, editado as Objeto, antes as Objeto]
  for (const clave of Object.keys({ ...registro, ...antes, ...editado })) {
    const [suyo = {}, mio, leido = {}] = [suyos[clave], mios[clave], leidos[clave]]
    if (mismosDatos(mio, leidos[clave])) continue
    datos[clave] = esObjeto(suyo) && esObjeto(mio) && esObjeto(leido) ? conCambios(suyo, mio, leido) : mio
  }
  return datos as Datos
}

/** The same for the backend to do: what differs alone, and null where something was taken away. */
export function soloCambios(editado: object, antes: object): Record<string, unknown> {
  const [mios, leidos] = [editado as Objeto, antes as Objeto]
  return Object.fromEntries(
    Object.keys({ ...antes, ...editado }).flatMap((clave) => {
      const [mio, leido] = [mios[clave], leidos[clave]]
      if (mismosDatos(mio, leido)) return []
      return [[clave, esObjeto(mio) && esObjeto(leido) ? soloCambios(mio, leido) : (mio ?? null)]]
    }),
  )
}
