/*
 * Sums up a plan for the screen: the state of each stage, the menu's parts folded into one, and
 * how much is done. `resumenEtapas` judges each stage with `estadoDeEtapa`, so stuck and refused
 * ones count as errors, and `etiquetaEtapa` words the result. Nothing is stored; the summary holds
 * for the `ahora` it was given.
 */
import { type EstadoDeEtapa, estadoDeEtapa } from '@/builder/ia/generacion/estadoDeEtapa.ts'
import type { PlanDeEtapas } from '../../../../supabase/functions/_comun/BorradorIA.ts'

/** By the key of their stage: "analizar", "menu:0", "redactar". */
export type Rechazos = Readonly<Record<string, string>>

export interface ResumenEtapas {
  readonly analizar: EstadoDeEtapa
  readonly menu: {
    readonly hechas: number
    readonly total: number
    /**
     * `omitida` means that the menu has no parts.
     */
    readonly estado: EstadoDeEtapa['estado'] | 'omitida'
    readonly error: string | null
  }
  readonly redactar: EstadoDeEtapa
  readonly hayError: boolean
  /** From 0 to 1. */
  readonly avance: number
}

/**
 * Without `rechazos`, refused stages keep the state of their row.
 */
export function resumenEtapas(
  { analizar, menu, redactar }: PlanDeEtapas,
  ahora: number,
  rechazos: Rechazos = {},
): ResumenEtapas {
  const marca = estadoDeEtapa(analizar, ahora, rechazos.analizar)
  const textos = estadoDeEtapa(redactar, ahora, rechazos.redactar)
  const partes = menu.partes.map((parte, i) => estadoDeEtapa(parte, ahora, rechazos[`menu:${i}`]))
  const total = partes.length
  const hechas = partes.filter(({ estado }) => estado === 'listo').length
  // The first part that failed gives the menu its message.
  const fallada = partes.find(({ estado }) => estado === 'error')
  // One part done is enough to call the menu under way, even if no other runs at this moment.
  const enMarcha = hechas > 0 || partes.some(({ estado }) => estado === 'generando')
  // The order matters: with no parts, 0 of 0 would pass for `listo`, and a failed part outweighs
  // others still running.
  const estado =
    total === 0
      ? 'omitida'
      : hechas === total
        ? 'listo'
        : fallada
          ? 'error'
          : enMarcha
            ? 'generando'
            : 'pendiente'
  // Writing takes as long as two of the others.
  const hecho = Number(marca.estado === 'listo') + (total ? hechas : 1) + (textos.estado === 'listo' ? 2 : 0)
  // The divisor counts a missing menu as one part, matching the one unit credited above, so a
  // finished run reaches exactly 1.
  return {
    analizar: marca,
    menu: { hechas, total, estado, error: fallada?.error ?? null },
    redactar: textos,
    hayError: [marca.estado, estado, textos.estado].includes('error'),
    avance: hecho / (1 + Math.max(1, total) + 2),
  }
}

export function etiquetaEtapa(
  etapa: 'analizar' | 'menu' | 'redactar',
  { analizar, menu, redactar }: ResumenEtapas,
): string {
  if (etapa === 'analizar') {
    if (analizar.estado === 'error') return 'No pudimos analizar tu marca y tus fotos'
    return analizar.estado === 'listo' ? 'Analizando tu marca y fotos' : 'Analizando tu marca y fotos…'
  }
  if (etapa === 'redactar') {
    const etiquetas = {
      error: 'No pudimos escribir tu sitio',
      listo: 'Escribiendo tu sitio',
      generando: 'Escribiendo tu sitio…',
      pendiente: 'Escribir tu sitio',
    }
    return etiquetas[redactar.estado]
  }
  const { hechas, total, estado } = menu
  // A single part needs no count, except in the error below, which shows "(0/1)".
  const cuantas = total > 1 ? ` ${hechas}/${total}` : ''
  if (estado === 'omitida') return 'Sin menú (lo puedes capturar después)'
  if (estado === 'error') return `No pudimos leer parte de tu menú (${hechas}/${total})`
  return estado === 'listo' ? `Leyendo tu menú${cuantas}` : `Leyendo tu menú…${cuantas}`
}
