/*
 * Defines what the address form holds and fills it from a saved address, or with blanks when there
 * is none.
 */
import type { DireccionGuardada } from '@/site/cliente/Cliente.ts'

/** An address as its form holds it. */
export interface DireccionFormulario {
  readonly address: string
  readonly cross_streets: string
  readonly notes: string
  readonly is_default: boolean
  readonly latitude: number | null
  readonly longitude: number | null
}

/**
 * `??` replaces null and undefined alone, so a coordinate of 0 stays 0.
 */
export function formularioDe(guardada?: DireccionGuardada): DireccionFormulario {
  return {
    address: guardada?.address ?? '',
    cross_streets: guardada?.cross_streets ?? '',
    notes: guardada?.notes ?? '',
    is_default: guardada?.is_default ?? false,
    latitude: guardada?.latitude ?? null,
    longitude: guardada?.longitude ?? null,
  }
}
