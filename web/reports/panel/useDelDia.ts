import { useQuery } from '@tanstack/react-query'

/** What the home panel is about. */
export interface DiaDeSucursal {
  readonly sucursal: string | null
  /** `YYYY-MM-DD` */
  readonly hoy: string
}

/**
 * A reading of the home panel, kept for each branch. One that fails is tried until it succeeds: the panel lies open all
 * evening, and nobody reloads it. A single failure is not worth a word.
 */
export function useDelDia<Datos>(
  nombre: string,
  { sucursal, hoy }: DiaDeSucursal,
  leer: (sucursal: string, hoy: string) => Promise<Datos>,
): { readonly datos: Datos | undefined; readonly falla: boolean } {
  const { data, failureCount } = useQuery({
    queryKey: [nombre, sucursal, hoy],
    queryFn: () => leer(sucursal ?? '', hoy),
    enabled: sucursal !== null,
    retry: true,
  })
  return { datos: data, falla: failureCount > 1 }
}
