import type { Context } from 'hono'
import { cuentaPara } from '../auth/peticion.ts'
import type { Plataforma } from '../plataforma.ts'
import type { Almacen } from './almacen.ts'
import type { Enlaces } from './enlaces.ts'
import type { Imagenes } from './imagenes.ts'
import type { Autor } from './subida.ts'

/** What the routes of this room share. */
export interface Archivos extends Plataforma {
  readonly almacen: Almacen
  readonly imagenes: Imagenes
  readonly enlaces: Enlaces
}

interface Persona extends Autor {
  /** The session in which the caller asks; keys of the project have none. */
  readonly sesion: string | null
}

/** The caller, with the rights that the project's policies give. */
export async function quienPide({ base, verificador }: Archivos, c: Context): Promise<Persona> {
  const identidad = await verificador.identidad(c.req.raw)
  const llamador = { ...identidad, quien: cuentaPara(c, identidad) }
  return {
    dueno: identidad.reclamos.sub ?? null,
    sesion: identidad.reclamos.session_id ?? null,
    actuar: (trabajo) => base.comoPersona(llamador, trabajo),
  }
}
