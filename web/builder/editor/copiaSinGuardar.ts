import type { EdicionSitio, SinGuardar } from '@/builder/editor/EdicionSitio.ts'
import { cuidarAlSalir as cuidar } from '@/builder/guardado/cuidarAlSalir.ts'
import { recordadoJson } from '@/core/local/memoriaDeEquipo.ts'

const clave = (empresa: string) => `tavrix-${empresa}-sitio-sin-guardar`

/** What an earlier page left unsaved on this device. */
export function leerCopiaSinGuardar(empresa: string): SinGuardar | null {
  return recordadoJson(clave(empresa)) as SinGuardar | null
}

export const cuidarAlSalir = (empresa: string, edicion: EdicionSitio): (() => void) =>
  cuidar(clave(empresa), edicion)
