import { useEffect, useEffectEvent } from 'react'
import { abrirCanal, type Cambio } from '@/core/cambios/abrirCanal.ts'
import { crearRecargador } from '@/core/cambios/crearRecargador.ts'
import { soloNovedades } from '@/core/cambios/soloNovedades.ts'
import { borradosDeTabla, cambiosDeTabla } from '@/core/cambios/suscripciones.ts'
import { vigilarResincronizacion } from '@/core/cambios/vigilarResincronizacion.ts'

/** A name takes the filter that the tables share; an object has its own, or none. */
type TablaSeguida = string | { tabla: string; filtro?: string | null }

/** A change that the feed told of. */
export interface CambioDeTabla {
  readonly tabla: string
  readonly cambio: Cambio
}

interface OpcionesSuscripcion {
  filtro?: string | null
  activo?: boolean
  /** Silence after which a burst of changes counts as over. */
  esperaMs?: number
  /** Called in place of `onCambio`, with the changes of the burst, by screens that can read a part anew. */
  onCambios?: (cambios: readonly CambioDeTabla[]) => unknown
  /** Called in place of `onCambio` after changes may have been missed. */
  onResync?: () => unknown
}

/**
 * Runs `onCambio` when another terminal changes one of the tables: once for each burst, and once more after
 * changes may have been missed. The functions may be new at every render.
 */
export function useRealtimeSubscription(
  tablas: readonly TablaSeguida[],
  onCambio: () => unknown,
  nombre: string,
  { filtro = null, activo = true, esperaMs = 500, onCambios, onResync }: OpcionesSuscripcion = {},
): void {
  const alCambiar = useEffectEvent((cambios: readonly CambioDeTabla[] | null) =>
    cambios && onCambios ? onCambios(cambios) : onCambio(),
  )
  const alResincronizar = useEffectEvent((ya: () => void) => (onResync ? onResync() : ya()))

  // Compared as text, so that a list built anew with the same content subscribes nothing anew.
  const seguidas = JSON.stringify(
    tablas.map((tabla) =>
      typeof tabla === 'string' ? { tabla, filtro } : { tabla: tabla.tabla, filtro: tabla.filtro ?? null },
    ),
  )

  useEffect(() => {
    const pares: { tabla: string; filtro: string | null }[] = JSON.parse(seguidas)
    if (!activo || pares.length === 0) return

    let cambios: CambioDeTabla[] = []
    let faltanCambios = false
    const recargar = () => {
      const juntos = faltanCambios ? null : cambios
      cambios = []
      faltanCambios = false
      return alCambiar(juntos)
    }
    const recargador = crearRecargador(recargar, { esperaMs, maxEsperaMs: 4 * esperaMs })
    const vigilancia = vigilarResincronizacion(() =>
      alResincronizar(() => {
        faltanCambios = true
        recargador.ya()
      }),
    )
    const suscripciones = pares.flatMap(({ tabla, filtro }) =>
      filtro ? [cambiosDeTabla(tabla, filtro), borradosDeTabla(tabla)] : [cambiosDeTabla(tabla)],
    )
    const filtros = pares.map((par) => par.filtro ?? '').join('|')
    const cerrar = abrirCanal(
      `${nombre}:${filtros.slice(0, 120)}`,
      suscripciones.map((suscripcion) => ({
        suscripcion,
        alCambiar: soloNovedades(suscripcion.table, (cambio) => {
          cambios.push({ tabla: suscripcion.table, cambio })
          recargador.pedir()
        }),
      })),
      vigilancia.alCambiarEstado,
    )
    return () => {
      vigilancia.quitar()
      recargador.cancelar()
      cerrar()
    }
  }, [nombre, activo, esperaMs, seguidas])
}
