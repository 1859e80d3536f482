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

/**
 * The same for a list that is stored as a whole. `leer` gives of a line what tells it from the others, and what else it says;
 * of several that nothing tells apart, the first is the first.
 */
export function listaConCambios<Uno>(
  guardada: readonly Uno[],
  editada: readonly Uno[],
  antes: readonly Uno[],
  leer: (uno: Uno) => readonly [clave: unknown, dice: unknown],
): Uno[] {
  const porClave = (lista: readonly Uno[]) => {
    const veces = new Map<string, number>()
    return new Map(
      lista.map((uno) => {
        const clave = JSON.stringify(leer(uno)[0])
        const vez = (veces.get(clave) ?? 0) + 1
        veces.set(clave, vez)
        return [`${vez} ${clave}`, uno]
      }),
    )
  }
  const [suyos, mios, leidos] = [porClave(guardada), porClave(editada), porClave(antes)]
  const dice = (uno: Uno | undefined) => uno && leer(uno)[1]
  return [...new Set([...suyos.keys(), ...mios.keys()])].flatMap((clave) => {
    const [mio, leido] = [mios.get(clave), leidos.get(clave)]
    const toque = Boolean(mio) !== Boolean(leido) || !mismosDatos(dice(mio), dice(leido))
    return (toque ? mio : suyos.get(clave)) ?? []
  })
}

/** What somebody reads who goes on editing a list after `listaConCambios`. */
export const CON_LO_DE_LOS_DOS = 'Ya está lo que guardó alguien más junto con lo tuyo.'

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
