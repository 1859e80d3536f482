/*
 * Gives a draft its shape and turns whatever the backend returns into it. Rows arrive as unknown
 * and go through normalizarBorrador, which fills in what is absent and drops a stage plan that
 * esPlanDeEtapas does not accept. The same check guards the answer that starts a run and the
 * choice to resume one, so a change to it reaches both.
 */
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import { esObjeto } from '@/site/documento/DocumentoSitio.ts'
import type {
  ArchivoBorrador,
  ContenidoIA,
  EntradasIA,
  PlanDeEtapas,
  SitioGenerado,
} from '../../../../supabase/functions/_comun/BorradorIA.ts'

export type EstadoBorrador = 'subiendo' | 'generando' | 'error' | 'listo' | 'publicado'

/** What the owner makes of a generated site. */
export interface RevisionIA {
  readonly tema: TemaSitio
  readonly secciones: readonly SeccionSitio[]
  readonly contenido: ContenidoIA
  readonly marca: {
    readonly primary_color: string
    readonly secondary_color: string
    readonly tagline: string
  }
}

export interface ResultadoIA extends SitioGenerado {
  readonly revision?: RevisionIA
  /** When the dishes that were read went into the menu. */
  readonly menu_importado_at?: string
}

/** One attempt at a site that makes itself. */
export interface BorradorIA {
  readonly id: string
  readonly company_id: string
  readonly estado: EstadoBorrador
  readonly entradas: EntradasIA
  readonly archivos: readonly ArchivoBorrador[]
  readonly resultado: ResultadoIA | null
  readonly etapas: PlanDeEtapas | null
  readonly error: string | null
  readonly created_at: string
  readonly updated_at: string
}

/** A stored draft, whatever it lacks. */
export function normalizarBorrador(fila: unknown): BorradorIA | null {
  // A query without a row ends here as null, which callers read as no draft.
  if (!esObjeto(fila)) return null
  const { id, company_id, estado, entradas, archivos, resultado, etapas, error, created_at, updated_at } =
    fila as Partial<BorradorIA>
  return {
    id: String(id),
    company_id: String(company_id),
    estado: estado ?? 'subiendo',
    entradas: entradas ?? {},
    archivos: Array.isArray(archivos) ? archivos : [],
    resultado: resultado ?? null,
    etapas: esPlanDeEtapas(etapas) ? etapas : null,
    error: error ?? null,
    created_at: created_at ?? '',
    updated_at: updated_at ?? '',
  }
}

/**
 * Looks at the outer shape alone: `analizar` and `redactar` must be there and `menu.partes` must
 * be a list, which may be empty. What each stage holds is not looked at.
 */
export function esPlanDeEtapas(valor: unknown): valor is PlanDeEtapas {
  if (!esObjeto(valor)) return false
  const { analizar, menu, redactar } = valor
  return Boolean(analizar) && esObjeto(menu) && Array.isArray(menu.partes) && Boolean(redactar)
}
