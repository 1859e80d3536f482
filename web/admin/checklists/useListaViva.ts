import { useIsFetching } from '@tanstack/react-query'
import { useLectura } from '@/core/backend/useLectura.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'

interface Opciones<Datos> {
  readonly clave: readonly unknown[]
  readonly leer: () => Promise<Datos>
  /** Unset as long as it is not known whose lists to read. */
  readonly activa: boolean
  readonly tablas: readonly string[]
  readonly canal: string
  readonly filtro: string | null
}

/** Lists that are read anew at every change. Meanwhile the screen waits, unless the line fails: then the old ones stay. */
export function useListaViva<Datos>({ clave, leer, activa, tablas, canal, filtro }: Opciones<Datos>) {
  const { datos, falla, cargar } = useLectura({ clave, leer, activa })
  const leyendo = useIsFetching({ queryKey: clave, exact: true }) > 0
  useRealtimeSubscription(tablas, cargar, canal, { filtro, activo: activa, esperaMs: 0 })
  return { datos, falla, cargando: !datos || (leyendo && !falla), recargar: () => void cargar() }
}
