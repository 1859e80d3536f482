import { useEffect, useEffectEvent, useMemo, useSyncExternalStore } from 'react'
import { accesoEntregas } from '@/service/reparto/accesoEntregas.ts'
import { ColaEntregas } from '@/service/reparto/ColaEntregas.ts'
import type { EstadoPorEnviar } from '@/service/reparto/EstadoPorEnviar.ts'
import { MENSAJES_DESCARTE } from '@/service/reparto/enviarEstado.ts'
import type { Enviado } from '@/service/reparto/vueltaDeCola.ts'
import { avisar } from '@/ui/avisos.tsx'

const NINGUNO: readonly EstadoPorEnviar[] = []
const sinCola = () => () => {}

interface ColaDelRepartidor {
  readonly pendientes: readonly EstadoPorEnviar[]
  readonly encolar: (
    id: string,
    status: EstadoPorEnviar['status'],
    etiqueta?: string,
    pedido?: EstadoPorEnviar['pedido'],
  ) => void
}

/**
 * The presses of this driver that the backend has not heard of. After each round in which it took or refused some,
 * `onChange` gets those that it took.
 */
export function useColaEntregas(
  userId: string | undefined,
  onChange: (recibidos: readonly EstadoPorEnviar[]) => unknown,
): ColaDelRepartidor {
  const cola = useMemo(() => (userId ? new ColaEntregas(userId, accesoEntregas) : null), [userId])
  const pendientes = useSyncExternalStore(cola?.suscribir ?? sinCola, () => cola?.pendientes ?? NINGUNO)

  const alEnviar = useEffectEvent((enviados: readonly Enviado[]) => {
    for (const { estado, resultado } of enviados) {
      if (resultado.tipo !== 'descartado') continue
      const quien = estado.etiqueta ? ` (${estado.etiqueta})` : ''
      avisar.error(`No se guardó${quien}: ${MENSAJES_DESCARTE[resultado.motivo]}.`, {
        sobre: estado.id,
        // The message stays until it is closed: it may come when there is signal again, with the phone in a pocket.
        duracionMs: Number.POSITIVE_INFINITY,
      })
    }
    if (enviados.every(({ resultado }) => resultado.tipo === 'reintentar')) return
    onChange(enviados.filter(({ resultado }) => resultado.tipo === 'listo').map(({ estado }) => estado))
  })
  useEffect(() => cola?.abrir((enviados) => alEnviar(enviados)), [cola])

  return {
    pendientes,
    encolar: (id, status, etiqueta, pedido) =>
      cola?.encolar({ id, status, ...(etiqueta && { etiqueta }), ...(pedido && { pedido }) }),
  }
}
