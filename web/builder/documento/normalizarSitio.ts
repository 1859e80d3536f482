import type { Sitio } from '@/builder/documento/Sitio.ts'
import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'

/** A section's look without what was set to nothing; undefined when nothing is left. */
export function limpiarEstilo(estilo: EstiloSeccion | null | undefined): EstiloSeccion | undefined {
  const campos = Object.entries(estilo ?? {}).filter(([, valor]) => valor != null && valor !== '')
  return campos.length > 0 ? Object.fromEntries(campos) : undefined
}

/** A design as it is published. The order of its fields counts, because designs are compared as text. */
export function normalizarSitio({ tema, secciones }: Sitio): Sitio {
  const { id, modo, colores } = tema
  const fuentes = Object.entries(tema.tipografia ?? {}).filter(([, fuente]) => fuente)
  const elegidas = fuentes.some(([campo]) => campo === 'titulos' || campo === 'texto')
  return {
    version: 1,
    tema: {
      id,
      modo,
      colores: { ...colores },
      ...(elegidas && { tipografia: Object.fromEntries(fuentes) }),
    },
    secciones: secciones.map((seccion) => {
      const estilo = limpiarEstilo(seccion.estilo)
      return {
        id: seccion.id,
        tipo: seccion.tipo,
        visible: seccion.visible !== false,
        datos: Object.fromEntries(Object.entries(seccion.datos).filter(([, valor]) => !enBlanco(valor))),
        ...(estilo && { estilo }),
      }
    }),
  }
}

/** Whether publishing one after the other would change nothing. */
export function mismoSitio(uno: Sitio | null | undefined, otro: Sitio | null | undefined): boolean {
  return textoDe(uno) === textoDe(otro)
}

const enBlanco = (valor: unknown) => valor == null || (typeof valor === 'string' && !valor.trim())

const textoDe = (sitio: Sitio | null | undefined) => JSON.stringify(sitio ? normalizarSitio(sitio) : null)
