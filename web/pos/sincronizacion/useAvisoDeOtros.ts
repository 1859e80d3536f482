import { useEffect } from 'react'
import { leerDeOtros } from '@/pos/cola/deOtros.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { describirOperacion } from '@/pos/offline/describirOperacion.ts'
import { avisar } from '@/ui/avisos.tsx'

const DURACION_MS = 30_000

const CONSEJOS = {
  ventas: 'No las cobres otra vez: se suben',
  // The kitchen has not heard of them, and the guests wait.
  rondas: 'Avisa a cocina y no las pidas otra vez: se suben',
} as const

/** Tells whoever takes a device over what the person before has done on it without network, and would be done again. */
export function useAvisoDeOtros(gestor: GestorSincronizacion | null): void {
  useEffect(() => {
    // A store that cannot be read has nothing to tell of others.
    if (gestor) avisarDeOtros(gestor).catch(() => {})
  }, [gestor])
}

async function avisarDeOtros(gestor: GestorSincronizacion): Promise<void> {
  const ops = await leerDeOtros(gestor)
  const cobrados = new Set(ops.flatMap((op) => (op.tipo === 'cobrar' ? op.payload.order_ids : [])))
  // Called charged, what a waiter has only sent to a table would leave the house unpaid.
  const sinCobrar = ops.filter(
    (op) => (op.tipo === 'crear_pedido' || op.tipo === 'agregar_ronda') && !cobrados.has(op.payload.order_id),
  )
  avisarDe(sinCobrar, 'rondas')
  avisarDe(
    ops.filter((op) => !sinCobrar.includes(op)),
    'ventas',
  )
}

function avisarDe(ops: readonly OperacionCola[], que: keyof typeof CONSEJOS): void {
  if (ops.length === 0) return
  const cuales = ops.map((op) => describirOperacion(op).titulo).join(', ')
  avisar.alerta(`En este equipo hay ${que} de otra persona sin subir`, {
    descripcion: `${cuales}. ${CONSEJOS[que]} cuando esa persona entre aquí con su cuenta. Si ya no trabaja aquí, díselo a un encargado.`,
    duracionMs: DURACION_MS,
  })
}
