import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { leerDeOtros } from '@/pos/cola/leerDeOtros.ts'
import { describirOperacion } from '@/pos/offline/describirOperacion.ts'
import { avisar } from '@/ui/avisos.tsx'

const DURACION_MS = 30_000

/** Whoever takes a till over would charge again what the one before has charged without network. */
export async function avisarDeOtros(gestor: GestorSincronizacion): Promise<void> {
  const ops = await leerDeOtros(gestor)
  if (ops.length === 0) return
  const cuales = ops.map((op) => describirOperacion(op).titulo).join(', ')
  avisar.alerta('En este equipo hay ventas de otra persona sin subir', {
    descripcion: `${cuales}. No las cobres otra vez: se suben cuando esa persona entre aquí con su cuenta.`,
    duracionMs: DURACION_MS,
  })
}
