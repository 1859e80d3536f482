import type { Funcion, Tabla } from './inquilinos.ts'

type Argumento = Funcion['argumentos'][number]

/** Gives arguments the id of something that suits their name, or a plausible value of their type. */
export function inventarArgumentos(
  tablas: readonly Tabla[],
  sucursal: string,
  idEn: (tabla: string | undefined) => string,
): (argumento: Argumento) => string {
  return ({ nombre, tipo }) => {
    if (!tipo.startsWith('uuid')) {
      if (/json/.test(tipo)) return '{}'
      if (/\[\]$/.test(tipo)) return '{}'
      if (/date|time/.test(tipo)) return 'now'
      return /bool/.test(tipo) ? 'true' : '1'
    }
    const raices = nombre.split('_').filter((parte) => parte.length > 3 && parte !== 'nuevo')
    // An item may be one of many things; the shortest name is the thing itself and not a part of it.
    const [tabla] = tablas
      .filter(({ nombre, uuids, clave }) => uuids.includes(clave[0] ?? '') && nombra(nombre, raices))
      .toSorted((una, otra) => una.nombre.length - otra.nombre.length)
    const id = /branch|sucursal/.test(nombre) ? sucursal : idEn(tabla?.nombre)
    return tipo === 'uuid' ? id : `{${id}}`
  }
}

const nombra = (tabla: string, raices: readonly string[]) =>
  tabla.split('_').some((parte) => raices.some((raiz) => parte.startsWith(raiz)))
