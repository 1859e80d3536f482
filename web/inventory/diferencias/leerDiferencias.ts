import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { type ErrorDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { leerNombres } from '@/core/sucursal/leerNombres.ts'
import { esUuid } from '@/core/texto/esUuid.ts'
import type { Diferencia } from '@/inventory/diferencias/Diferencia.ts'
import { loQueDiceLaCaja } from '@/inventory/diferencias/loQueDiceLaCaja.ts'

const A_LA_VEZ = 8

/** What waits for a manager's look in a branch, the latest first. */
export async function leerDiferencias(branchId: string): Promise<Diferencia[]> {
  const notas = await traerTodo(() =>
    clienteBackend
      .from('conflictos_sync')
      .select(
        `id, tipo, error, user_id, created_at, nota, capturo:payload->>capturo, cobrado:payload->>cobrado,
         menu:payload->>menu, antes:payload->>antes, esperado:payload->>esperado, etiqueta:payload->>etiqueta,
         monto:payload->>monto, motivo:payload->>motivo, mesa:payload->>table_number, folio:payload->>folio,
         renglones:payload->items, nombre:payload->>nombre, cantidad:payload->>cantidad, precio:payload->>unit_price`,
      )
      .eq('branch_id', branchId)
      .is('resuelto_at', null)
      .order('created_at', { ascending: false })
      .order('id'),
  )
  // Whoever sends the work of a colleague names him, and it is only his word that it was the colleague's.
  const colegaDe = ({ capturo, user_id }: (typeof notas)[number]) =>
    capturo && capturo !== user_id && esUuid(capturo) ? capturo : null
  const nombres = await leerNombres(
    notas.flatMap((nota) => [nota.user_id ?? [], colegaDe(nota) ?? []].flat()),
  )
  const quienDe = (nota: (typeof notas)[number]) => {
    const colega = nombres.get(colegaDe(nota) ?? '') ?? null
    // The backend's own note about a drawer.
    if (nota.user_id === null) return colega
    return [nombres.get(nota.user_id), colega && `en nombre de ${colega}`].filter(Boolean).join(', ') || null
  }
  return notas.map((nota) => ({
    id: nota.id,
    quien: quienDe(nota),
    motivo: nota.error,
    que: loQueDiceLaCaja(nota),
    created_at: nota.created_at,
    nota: nota.nota,
    importe: importeDe(nota),
  }))
}

interface Cifras {
  readonly tipo: string
  readonly cobrado: string | null
  readonly menu: string | null
  readonly antes: string | null
  readonly esperado: string | null
}

/** Only the backend's own notes have figures that can be relied on. */
function importeDe({ tipo, cobrado, menu, antes, esperado }: Cifras): number | null {
  if (tipo === 'precio') return Number(cobrado) - Number(menu)
  return tipo === 'corte' ? Number(esperado) - Number(antes) : null
}

/** Takes these off the list. Gives the refusal when some could not be: they are still on it. */
export async function darPorRevisadas(ids: readonly string[]): Promise<ErrorDeLlamada | null> {
  for (let lugar = 0; lugar < ids.length; lugar += A_LA_VEZ) {
    const respuestas = await Promise.all(
      ids
        .slice(lugar, lugar + A_LA_VEZ)
        .map((p_id) => rpcSeguro('resolver_conflicto_sync', { p_id, p_nota: '' })),
    )
    const fallida = respuestas.find(({ error }) => error)
    if (fallida) return fallida.error
  }
  return null
}
