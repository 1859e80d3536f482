/*
 * Saves an edited branch, with `sucursal` as the state from which its changes are measured.
 * Terminals are first merged with the current ones, then the row is written, then the page's
 * texts. The first error ends the work and is returned; null means that all went through.
 */
import type { PostgrestError } from '@supabase/supabase-js'
import { type FormularioSucursal, filaDeSucursal } from '@/admin/sucursales/FormularioSucursal.ts'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Json } from '@/core/backend/esquema.ts'
import { cambiarFila } from '@/core/backend/filas.ts'
import { listaConCambios, mismosDatos, soloCambios } from '@/core/colecciones/cambios.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** Stores what the form has changed of a branch, its public page text by text: several people write there. */
export async function cambiarSucursal(
  sucursal: SucursalGuardada,
  forma: FormularioSucursal,
): Promise<PostgrestError | null> {
  const { pagina, ...fila } = filaDeSucursal(forma, sucursal)
  if (!mismosDatos(fila.mp_terminales, sucursal.mp_terminales)) {
    const { data, error } = await clienteBackend.rpc('sucursales_terminales_mp').abortSignal(limiteDeEspera())
    if (error) return error
    // Opened with A1 and saved as A1, C3 while the backend now has A1, B2, it becomes A1, B2, C3.
    const ahora = data.find(({ id }) => id === sucursal.id)?.mp_terminales ?? []
    // A colleague may have added another terminal meanwhile, whose charges would find no branch.
    fila.mp_terminales = listaConCambios(ahora, fila.mp_terminales, sucursal.mp_terminales, (una) => [
      una,
      '',
    ])
  }
  // Without a page on both sides there are no texts to compare, so the column is written whole.
  if (!pagina || !sucursal.pagina) return cambiarFila('branches', sucursal, { ...fila, pagina })
  // `fila` carries no `pagina` here, so this write cannot replace a colleague's texts.
  const alCambiar = await cambiarFila('branches', sucursal, fila)
  const textos = soloCambios(pagina, sucursal.pagina as object)
  if (alCambiar || Object.keys(textos).length === 0) return alCambiar
  const { error } = await clienteBackend
    .rpc('cambiar_pagina_de_sucursal', { p_branch: sucursal.id, p_textos: textos as Json })
    .abortSignal(limiteDeEspera())
  return error
}
