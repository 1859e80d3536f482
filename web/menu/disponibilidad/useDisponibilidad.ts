/*
 * Switches one product on or off for the current branch and shows the result before the backend
 * confirms it. The caller owns the list: the new values go to `mostrar`, then the request runs,
 * and a second `mostrar` puts in the stored list or the old values. `cambiando` holds the ids
 * under way, so that a caller can lock their switches meanwhile.
 */
import { useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import type { Producto } from '@/menu/carta/leerCarta.ts'
import { avisar } from '@/ui/avisos.tsx'

type Disponibilidad = Partial<Pick<Producto, 'available' | 'no_disponible_en'>>

interface ListaDeProductos {
  readonly mostrar: (id: string, cambios: Disponibilidad) => Promise<void>
  readonly recargar: () => unknown
}

/** The switch that takes a product off sale in this branch, and puts it back. It shows its effect at once. */
export function useDisponibilidad({ mostrar, recargar }: ListaDeProductos) {
  const { currentBranch: sucursal } = useBranch()
  const [cambiando, setCambiando] = useState<ReadonlySet<string>>(new Set())

  async function cambiarDisponibilidadSucursal(producto: Producto, disponible: boolean): Promise<void> {
    if (!sucursal) return
    const { id, name, available, no_disponible_en } = producto
    const enOtras = no_disponible_en.filter((una) => una !== sucursal.id)
    setCambiando((actuales) => new Set(actuales).add(id))
    // Switching on in 'centro' turns false and ['norte', 'centro'] into true and ['norte'].
    // Switching off leaves `available` as it was.
    await mostrar(id, {
      available: available || disponible,
      no_disponible_en: disponible ? enOtras : [...enOtras, sucursal.id],
    })
    const { data, error } = await rpcSeguro('cambiar_disponibilidad_sucursal', {
      p_product: id,
      p_branch: sucursal.id,
      p_disponible: disponible,
    })
    // An empty list is truthy, so a product that is off in no branch still counts as stored.
    await mostrar(id, data ? { no_disponible_en: data } : { available, no_disponible_en })
    setCambiando((actuales) => new Set([...actuales].filter((otro) => otro !== id)))
    if (data) {
      avisar.exito(
        `${name} ${disponible ? 'disponible' : 'agotado por hoy'}${sucursal.name ? ` en ${sucursal.name}` : ''}`,
      )
    } else {
      avisar.error('No se pudo cambiar', {
        descripcion: error ? mensajeDeError(error) : 'Ya no existe.',
      })
      recargar()
    }
  }

  return { cambiando, cambiarDisponibilidadSucursal }
}
