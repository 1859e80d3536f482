import type { ContactoEmpresa } from '@/core/empresa/Empresa.ts'
import type { IdPaso } from '@/platform/onboarding/pasosOnboarding.ts'

/** How far a new restaurant has come, with what its first steps show of it. */
export interface EstadoOnboarding {
  readonly company_id: string
  readonly nombre: string
  /** May be empty. */
  readonly slug: string
  readonly contact: ContactoEmpresa
  readonly es_admin: boolean
  readonly completado: boolean
  readonly onboarding: {
    /** The last step recorded; nothing before the first. */
    readonly paso?: string
    /** When each step was recorded. */
    readonly hechos?: Partial<Readonly<Record<IdPaso, string>>>
  }
}

/** The record once this step is done. */
export function conPasoHecho(estado: EstadoOnboarding, paso: IdPaso, cuando: string): EstadoOnboarding {
  const hechos = { ...estado.onboarding?.hechos, [paso]: cuando }
  return { ...estado, onboarding: { ...estado.onboarding, paso, hechos } }
}
