/** The first steps of a new restaurant, in order. */
export const PASOS_ONBOARDING = [
  { id: 'negocio', titulo: 'Tu negocio' },
  { id: 'sucursal', titulo: 'Sucursal' },
  { id: 'menu', titulo: 'Menú' },
  { id: 'equipo', titulo: 'Equipo' },
  { id: 'listo', titulo: 'Listo' },
] as const

export type IdPaso = (typeof PASOS_ONBOARDING)[number]['id']

/** The step after this one; the last is followed by itself, and whatever is no step by the first. */
export function pasoSiguiente(paso: string | undefined): IdPaso {
  const lugar = PASOS_ONBOARDING.findIndex(({ id }) => id === paso)
  return PASOS_ONBOARDING[lugar + 1]?.id ?? 'listo'
}
