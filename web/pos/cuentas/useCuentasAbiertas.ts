import { useMemo, useState } from 'react'
import { leerCobrosDeOtros } from '@/pos/cola/deOtros.ts'
import type { ColaOffline } from '@/pos/cola/useColaOffline.ts'
import { CargadorCuentas } from '@/pos/cuentas/CargadorCuentas.ts'
import type { CuentaAbierta, PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { useSeguimiento } from '@/pos/cuentas/useSeguimiento.ts'
import { avisar } from '@/ui/avisos.tsx'

const SEGUIDAS = ['orders', 'order_items', 'delivery_assignments']

export interface CuentasAbiertas {
  readonly cuentas: readonly CuentaAbierta[]
  /** Nothing has been read yet, neither from the device's copy nor from the backend. */
  readonly cargando: boolean
  /** Reads the accounts anew and resolves to them. */
  readonly cargarCuentasAbiertas: () => Promise<readonly CuentaAbierta[]>
  /** Lays the queue over the accounts as last read, without asking the backend. */
  readonly recalcular: () => Promise<readonly CuentaAbierta[]>
}

/** The branch's open accounts, followed as other terminals, the kitchen and drivers change them. */
export function useCuentasAbiertas(
  branchId: string | null,
  { gestor, ops }: Pick<ColaOffline, 'gestor' | 'ops'>,
): CuentasAbiertas {
  // The accounts with their branch: an answer about another branch may arrive after the cashier has left it.
  const [leidas, setLeidas] = useState<{
    readonly branchId: string
    readonly cuentas: readonly CuentaAbierta[]
  } | null>(null)
  const cuentas = leidas?.branchId === branchId ? leidas.cuentas : null

  const cargador = useMemo(
    () =>
      branchId
        ? new CargadorCuentas(branchId, () => gestor?.cola.ops ?? [], {
            alCambiar: (nuevas) => setLeidas({ branchId, cuentas: nuevas }),
            alEntregar: anunciarEntrega,
            leerCobrosDeOtros: async () => (gestor ? leerCobrosDeOtros(gestor) : []),
          })
        : null,
    [branchId, gestor],
  )

  useSeguimiento(cargador, { branchId, ops, canal: 'caja-orders', tablas: SEGUIDAS })

  return useMemo(
    () => ({
      cuentas: cuentas ?? [],
      cargando: cuentas === null,
      cargarCuentasAbiertas: async () => (await cargador?.cargar()) ?? [],
      recalcular: async () => (await cargador?.recalcular()) ?? [],
    }),
    [cargador, cuentas],
  )
}

function anunciarEntrega(pedidos: readonly PedidoAbierto[]): void {
  const pagados = pedidos.every(({ paid_online }) => paid_online)
  // Browsers refuse sounds on a page that nobody has touched yet.
  void new Audio('/sounds/sonidococina.mp3').play().catch(() => {})
  avisar.nota('Pedido entregado', {
    descripcion: `El repartidor lo entregó. ${pagados ? 'Ya está pagado: ciérralo' : 'Falta cobrarlo'} en Cuentas Pendientes.`,
  })
}
