import { nuevaSeccion } from '@/builder/documento/listaSecciones.ts'
import type { SeccionSitio, Sitio } from '@/builder/documento/Sitio.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import { esColorHex } from '@/site/documento/fondoSeccion.ts'

const SECCIONES_INICIALES: readonly TipoSeccion[] = [
  'hero',
  'propuesta',
  'destacados',
  'menu_preview',
  'ubicacion',
  'cta_final',
]

/** The page that a restaurant without one begins with. */
export function plantillaInicial(restaurante: string, tema: TemaSitio): Sitio {
  const secciones: SeccionSitio[] = []
  for (const tipo of SECCIONES_INICIALES) secciones.push(nuevaSeccion(tipo, restaurante, secciones))
  return { version: 1, tema, secciones }
}

/** The theme of that page, in the restaurant's own colours where it has any. */
export function temaPorOmision(primario?: string | null, secundario?: string | null): TemaSitio {
  return {
    id: 'moderno',
    modo: 'claro',
    colores: {
      primario: esColorHex(primario) ? primario.toLowerCase() : '#c2410c',
      secundario: esColorHex(secundario) ? secundario.toLowerCase() : '#1c1917',
      acento: '#b45309',
    },
  }
}
