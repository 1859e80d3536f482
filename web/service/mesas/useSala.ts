import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useMemo, useState } from 'react'
import type { Noticia } from '@/core/pedidos/pedidosQueCambiaron.ts'
import { type ColaOffline, useColaOffline } from '@/pos/cola/useColaOffline.ts'
import { CargadorCuentas, type PedidosDeSala } from '@/pos/cuentas/CargadorCuentas.ts'
import { useSeguimiento } from '@/pos/cuentas/useSeguimiento.ts'
import { claveDeMesas, useMesas } from '@/pos/mesas/useMesas.ts'
import { escucharCocina } from '@/service/mesas/escucharCocina.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'

const SEGUIDAS = ['restaurant_tables', 'orders']
const SIN_PEDIDOS: PedidosDeSala = { pedidos: [], terminados: new Set() }

export interface Sala extends PedidosDeSala {
  readonly mesas: readonly Mesa[]
  /** Nothing is known of the tables or of what is ordered there. */
  readonly cargando: boolean
  readonly cola: ColaOffline
  readonly recargar: () => void
}

/** A branch's tables by number and its open orders, as other terminals, the kitchen and this device change them. */
export function useSala(branchId: string | null): Sala {
  const consultas = useQueryClient()
  const cola = useColaOffline(() => void cargador?.cargar())
  const { gestor, ops } = cola
  const [leidos, setLeidos] = useState<(PedidosDeSala & { readonly branchId: string }) | null>(null)
  const { mesas, isPending } = useMesas(branchId, branchId !== null)

  const cocina = useMemo(() => branchId && escucharCocina(branchId), [branchId])
  const cargador = useMemo(() => {
    if (!branchId || !cocina) return null
    const cuentas = new CargadorCuentas(branchId, () => gestor?.cola.ops ?? [], {
      pantalla: 'Mesas',
      alCambiar: (_, sala) => setLeidos({ ...sala, branchId }),
    })
    const clave = claveDeMesas(branchId)
    const releerMesas = () => consultas.invalidateQueries({ queryKey: clave })
    return {
      get sinRespuesta() {
        return cuentas.sinRespuesta || cocina.sinRespuesta
      },
      cargar: () => Promise.all([releerMesas(), cuentas.cargar(), cocina.preguntar()]),
      ponerAlDia(noticias: readonly Noticia[]) {
        const dePedidos = noticias.filter(({ tabla }) => tabla !== 'restaurant_tables')
        return Promise.all([
          dePedidos.length < noticias.length && releerMesas(),
          dePedidos.length > 0 && cuentas.ponerAlDia(dePedidos),
          // The kitchen also finishes what was paid, which is no open account.
          noticias.some(({ tabla }) => tabla.startsWith('kitchen_')) && cocina.preguntar(),
        ])
      },
      recalcular: () => cuentas.recalcular(),
      muestra: (id: unknown) =>
        cuentas.muestra(id) ||
        consultas.getQueryData<readonly Mesa[]>(clave)?.some((mesa) => mesa.id === id) === true,
    }
  }, [consultas, branchId, cocina, gestor])
  useSeguimiento(cargador, { branchId, ops, canal: 'tables-orders', tablas: SEGUIDAS })

  const recargar = useCallback(() => void cargador?.cargar(), [cargador])
  const actuales = leidos?.branchId === branchId ? leidos : null
  const { pedidos, terminados } = actuales ?? SIN_PEDIDOS
  return {
    mesas,
    pedidos,
    terminados,
    cargando: branchId !== null && (isPending || actuales === null),
    cola,
    recargar,
  }
}
