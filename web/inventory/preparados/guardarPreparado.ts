import { type ErrorDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import type { ClaseDePreparado } from '@/inventory/preparados/ClaseDePreparado.ts'
import type { PreparadoEscrito, PreparadoLeido } from '@/inventory/preparados/Preparado.ts'

interface Destino {
  readonly id: string
  /** The id of the ingredient that the preparation makes; null where that ingredient is gone. */
  readonly resultado: string | null
  /** As its form has read it; null for a new one. */
  readonly leido: PreparadoLeido | null
}

interface Falla {
  readonly mensaje: string
  readonly causa: ErrorDeLlamada
}

/** Stores a preparation, the ingredient that it makes and what goes into it: all of it, or nothing changes. */
export async function guardarPreparado(
  { tipo, falla }: ClaseDePreparado,
  { id, resultado, leido }: Destino,
  { nombre, unidad, rinde, costo, notas, componentes }: PreparadoEscrito,
): Promise<Falla | null> {
  const nuevo = !leido
  const { error: causa } = await rpcSeguro('guardar_preparado', {
    p_tipo: tipo,
    p_id: id,
    p_resultado: resultado,
    p_nuevo: nuevo,
    p_nombre: nombre,
    p_unidad: unidad,
    p_rinde: rinde,
    p_costo: costo,
    p_notas: notas,
    p_componentes: componentes.map((uno) => ({ ...uno })),
    ...(leido && { p_leido: { ...leido, componentes: leido.componentes.map((uno) => ({ ...uno })) } }),
  })
  if (!causa) return null
  switch (causa.hint) {
    case 'resultado':
      return { mensaje: nuevo ? falla.crearResultado : falla.cambiarResultado, causa }
    case 'componentes':
      return { mensaje: falla.componentes, causa }
    default:
      return { mensaje: nuevo ? falla.crear : falla.cambiar, causa }
  }
}
