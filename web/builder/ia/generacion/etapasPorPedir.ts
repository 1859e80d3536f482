/*
 * Decides which stages the backend is to be asked for, from the state of the run and the time
 * alone; sending the requests is up to the caller. `etapasPorPedir` picks what may go ahead by
 * itself and is meant to be called again as time passes, while `etapasConError` picks what a retry
 * by hand covers. Both name stages by the keys of `claveEtapa`, under which requests and refusals
 * are also remembered.
 */
import type { EstadoGeneracion } from '@/builder/ia/generacion/EstadoGeneracion.ts'
import { estadoDeEtapa } from '@/builder/ia/generacion/estadoDeEtapa.ts'
import { resumenEtapas } from '@/builder/ia/generacion/resumenEtapas.ts'

/** How long an answer may take before the same stage is asked for again. */
const ESPERA_REPETIR_PEDIDO = 15_000
const MAX_PARTES_EN_CURSO = 2

export type NombreEtapa = 'analizar' | 'menu' | 'redactar'

export interface PedidoEtapa {
  readonly clave: string
  readonly etapa: NombreEtapa
  /** Which part of the menu. */
  readonly parte?: number
}

/**
 * `resumenEtapas` builds the same "menu:0" form by itself, so the two must change together.
 */
export const claveEtapa = (etapa: NombreEtapa, parte = 0): string =>
  etapa === 'menu' ? `menu:${parte}` : etapa

const pedido = (etapa: NombreEtapa, parte?: number): PedidoEtapa => ({
  clave: claveEtapa(etapa, parte),
  etapa,
  ...(parte !== undefined && { parte }),
})

/**
 * A stage never asked for counts as asked infinitely long ago. At exactly 15,000 ms the wait is
 * over.
 */
const pedidaHacePoco = ({ pedidos }: EstadoGeneracion, clave: string, ahora: number): boolean =>
  ahora - (pedidos[clave] ?? Number.NEGATIVE_INFINITY) < ESPERA_REPETIR_PEDIDO

/** Whether a stage is not to be asked for now. */
export function etapaEnEspera(estado: EstadoGeneracion, clave: string, ahora: number): boolean {
  return clave in estado.rechazos || pedidaHacePoco(estado, clave, ahora)
}

/** The stages to ask the backend for at this moment. What failed waits for the owner. */
export function etapasPorPedir(estado: EstadoGeneracion, ahora: number): readonly PedidoEtapa[] {
  const { fase, etapas, rechazos } = estado
  if (fase !== 'corriendo' || !etapas) return []
  const { analizar, menu, redactar } = etapas
  // Goes by the recorded state, so a stage stuck in `generando` is not asked for again here; it
  // reaches the owner as an error.
  const toca = (recordado: string, clave: string) =>
    recordado === 'pendiente' && !etapaEnEspera(estado, clave, ahora)

  // A part just asked for takes a place although its row still says `pendiente`; otherwise the
  // next look would go over the limit. Refused and stuck parts give theirs up.
  const enCurso = menu.partes.filter((parte, i) => {
    const clave = claveEtapa('menu', i)
    return parte.estado === 'pendiente'
      ? !(clave in rechazos) && pedidaHacePoco(estado, clave, ahora)
      : estadoDeEtapa(parte, ahora).estado === 'generando'
  }).length
  // The index is kept before filtering because it is part of the key.
  const partes = menu.partes
    .map((parte, i) => ({ parte, i }))
    .filter(({ parte, i }) => toca(parte.estado, claveEtapa('menu', i)))
    .slice(0, Math.max(0, MAX_PARTES_EN_CURSO - enCurso))
  const resumen = resumenEtapas(etapas, ahora)
  // Writing waits until the analysis is done and every menu part is read, or there is no menu.
  const leido = resumen.analizar.estado === 'listo' && ['listo', 'omitida'].includes(resumen.menu.estado)
  return [
    ...(toca(analizar.estado, 'analizar') ? [pedido('analizar')] : []),
    ...partes.map(({ i }) => pedido('menu', i)),
    ...(leido && toca(redactar.estado, 'redactar') ? [pedido('redactar')] : []),
  ]
}

/** The stages that another try by hand asks for. */
export function etapasConError(
  { etapas, rechazos }: EstadoGeneracion,
  ahora: number,
): readonly PedidoEtapa[] {
  if (!etapas) return []
  const todas = [
    { ...pedido('analizar'), plan: etapas.analizar },
    ...etapas.menu.partes.map((plan, i) => ({ ...pedido('menu', i), plan })),
    { ...pedido('redactar'), plan: etapas.redactar },
  ]
  // `plan` served the check and is taken out again, leaving a plain request.
  return todas.flatMap(({ plan, ...uno }) =>
    estadoDeEtapa(plan, ahora, rechazos[uno.clave]).estado === 'error' ? [uno] : [],
  )
}
