/*
 * Holds the rules by which a run moves from one phase to the next. The reducer reads no clock and
 * calls no backend: times, plans and failures come in with the events. Rows read from the backend
 * pass through conFila, which takes over their plan and clears refusals that no longer hold. When
 * a screen opens, estadoInicialGeneracion picks up a run that can go on, or shows why the last one
 * ended.
 */
import { type BorradorIA, type EstadoBorrador, esPlanDeEtapas } from '@/builder/ia/borrador/BorradorIA.ts'
import type { Rechazos } from '@/builder/ia/generacion/resumenEtapas.ts'
import type { PlanDeEtapas } from '../../../../supabase/functions/_comun/BorradorIA.ts'

/** A run as its screen knows it. The backend works on without it. */
export interface EstadoGeneracion {
  /**
   * A failed start is `inactivo` with an `error`, not a phase of its own. A failed stage does not
   * change the phase either; it shows in the plan.
   */
  readonly fase: 'inactivo' | 'iniciando' | 'corriendo' | 'pausado' | 'listo'
  readonly etapas: PlanDeEtapas | null
  /** When the run began. */
  readonly inicio: number | null
  /** Why it did not begin. */
  readonly error: string | null
  /** When each stage was last asked for. */
  readonly pedidos: Readonly<Record<string, number>>
  /** Stages that the backend refused to begin with; asked again, it would refuse again. */
  readonly rechazos: Rechazos
}

export const ESTADO_GENERACION_INICIAL: EstadoGeneracion = {
  fase: 'inactivo',
  etapas: null,
  inicio: null,
  error: null,
  pedidos: {},
  rechazos: {},
}

/**
 * A `clave` names one stage: `analizar`, `redactar`, or `menu:` with the index of the part, as in
 * `menu:2`.
 */
export type EventoGeneracion =
  | { readonly tipo: 'iniciar'; readonly ahora: number }
  | { readonly tipo: 'iniciado'; readonly etapas: PlanDeEtapas }
  | { readonly tipo: 'fallo_inicio'; readonly mensaje: string }
  | { readonly tipo: 'retomar'; readonly etapas: PlanDeEtapas; readonly ahora: number }
  | { readonly tipo: 'fila'; readonly estado: EstadoBorrador; readonly etapas: PlanDeEtapas | null }
  | { readonly tipo: 'pedir'; readonly clave: string; readonly ahora: number }
  | { readonly tipo: 'rechazo'; readonly clave: string; readonly mensaje: string }
  | { readonly tipo: 'reintentar'; readonly claves: readonly string[] }
  | { readonly tipo: 'pausar' }
  | { readonly tipo: 'reanudar' }

export function reductorGeneracion(estado: EstadoGeneracion, evento: EventoGeneracion): EstadoGeneracion {
  const { fase, etapas } = estado
  switch (evento.tipo) {
    case 'iniciar':
      // Begins from the initial state, so the plan, requests and refusals of an earlier run are
      // gone.
      return { ...ESTADO_GENERACION_INICIAL, fase: 'iniciando', inicio: evento.ahora }
    case 'iniciado':
      // An answer that comes after a pause finds another phase and changes nothing.
      return fase === 'iniciando' ? { ...estado, fase: 'corriendo', etapas: evento.etapas } : estado
    case 'fallo_inicio':
      return { ...ESTADO_GENERACION_INICIAL, error: evento.mensaje }
    case 'retomar':
      return {
        ...ESTADO_GENERACION_INICIAL,
        fase: 'corriendo',
        etapas: evento.etapas,
        inicio: inicioDePlan(evento.etapas, evento.ahora),
      }
    case 'fila':
      // A row that was still on its way when the run was paused must not move it.
      return fase === 'corriendo' ? conFila(estado, evento.estado, evento.etapas) : estado
    case 'pedir':
      return { ...estado, pedidos: { ...estado.pedidos, [evento.clave]: evento.ahora } }
    case 'rechazo':
      return { ...estado, rechazos: { ...estado.rechazos, [evento.clave]: evento.mensaje } }
    case 'reintentar':
      // Takes away just the refusals of the given stages. The times in `pedidos` stay.
      return {
        ...estado,
        fase: fase === 'pausado' ? 'corriendo' : fase,
        rechazos: conservar(estado.rechazos, (clave) => !evento.claves.includes(clave)),
      }
    case 'pausar':
      return fase === 'corriendo' || fase === 'iniciando' ? { ...estado, fase: 'pausado' } : estado
    case 'reanudar':
      // A run paused before its plan came has nothing to go on with, so it returns to `inactivo`.
      return fase === 'pausado' ? { ...estado, fase: etapas ? 'corriendo' : 'inactivo' } : estado
  }
}

function conFila(
  estado: EstadoGeneracion,
  deFila: EstadoBorrador,
  etapas: PlanDeEtapas | null,
): EstadoGeneracion {
  // The draft's state alone ends the run. If the row brings no usable plan, the last known one
  // stays on the screen.
  if (deFila === 'listo' || deFila === 'publicado')
    return { ...estado, fase: 'listo', etapas: etapas ?? estado.etapas }
  if (!etapas) return estado
  // A stage that runs after all was not refused.
  const sigue = (clave: string) => {
    // A refusal stays while its stage is in the plan and neither runs nor is done. With three
    // parts, `menu:7` finds no stage and is dropped.
    const etapa = etapaDe(etapas, clave)
    return etapa !== undefined && etapa.estado !== 'generando' && etapa.estado !== 'listo'
  }
  return { ...estado, etapas, rechazos: conservar(estado.rechazos, sigue) }
}

const conservar = (rechazos: Rechazos, cual: (clave: string) => boolean): Rechazos =>
  Object.fromEntries(Object.entries(rechazos).filter(([clave]) => cual(clave)))

/**
 * For `menu:2` the text after the colon becomes the index 2, counted from zero. Any other key than
 * `analizar` is taken for `redactar`, so a new stage needs its own case here.
 */
function etapaDe({ analizar, menu, redactar }: PlanDeEtapas, clave: string) {
  if (clave.startsWith('menu:')) return menu.partes[Number(clave.slice('menu:'.length))]
  return clave === 'analizar' ? analizar : redactar
}

/** When the first stage began. */
export function inicioDePlan({ analizar, menu, redactar }: PlanDeEtapas, ahora: number): number {
  // A stage that has not begun gives NaN, which has to go: a single one would make Math.min give
  // NaN too.
  const inicios = [analizar, ...menu.partes, redactar]
    .map((etapa) => Date.parse(etapa.inicio ?? ''))
    .filter(Number.isFinite)
  // Math.min of nothing is Infinity, hence `ahora` for a plan in which no stage has begun.
  return inicios.length > 0 ? Math.min(...inicios) : ahora
}

/** Whether a draft has a run to go on with. */
export function esReanudable(
  borrador: BorradorIA,
): borrador is BorradorIA & { readonly etapas: PlanDeEtapas } {
  // A draft in `error` counts as well, as long as its plan is there: the stages that were done
  // need not be made again.
  const { estado, etapas } = borrador
  return (estado === 'generando' || estado === 'error') && esPlanDeEtapas(etapas)
}

/**
 * An `error` without a plan has nothing to resume, so it opens as `inactivo` with the stored
 * reason, or a general one if that is null or empty.
 */
export function estadoInicialGeneracion(borrador: BorradorIA, ahora: number): EstadoGeneracion {
  if (esReanudable(borrador))
    return reductorGeneracion(ESTADO_GENERACION_INICIAL, { tipo: 'retomar', etapas: borrador.etapas, ahora })
  return borrador.estado === 'error'
    ? { ...ESTADO_GENERACION_INICIAL, error: borrador.error || 'No se pudo generar tu sitio.' }
    : ESTADO_GENERACION_INICIAL
}
