import type { SinGuardar } from '@/builder/editor/EdicionSitio.ts'
import { recordadoJson } from '@/core/local/memoriaDeEquipo.ts'

export const claveSinGuardar = (empresa: string) => `tavrix-${empresa}-sitio-sin-guardar`

/** What an earlier page could not save any more, for `abrirEdicion`. */
export const leerCopiaSinGuardar = (empresa: string) =>
  recordadoJson(claveSinGuardar(empresa)) as SinGuardar | null
