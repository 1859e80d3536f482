/*
 * Lists finished rounds and lets the cook put one back on the screen. The list is read through the
 * shared CocinaEnVivo when the dialog mounts, and the same object carries out the reopening.
 * Success closes the dialog; otherwise it stays, with its buttons usable again for another try.
 */
import { useQuery } from '@tanstack/react-query'
import { ClipboardCheck } from 'lucide-react'
import { useState } from 'react'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { CocinaEnVivo } from '@/kitchen/comandas/CocinaEnVivo.ts'
import type { ComandaPantalla } from '@/kitchen/comandas/ComandaPantalla.ts'
import { horaCorta } from '@/kitchen/pantalla/horaCorta.ts'
import { deQuien } from '@/kitchen/pantalla/textosDeAviso.ts'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface DialogoReabrirProps {
  readonly cocina: CocinaEnVivo
  readonly comandas: readonly ComandaPantalla[]
  readonly onCerrar: () => void
}

/** Brings back a round that was finished too soon. */
export function DialogoReabrir({ cocina, comandas, onCerrar }: DialogoReabrirProps) {
  // The id of the round being reopened, or null. While it is set every button is disabled, so a
  // second tap cannot start another reopening; only the tapped one is marked busy.
  const [abriendo, setAbriendo] = useState<string | null>(null)
  // Two kinds of absence are kept apart: undefined while nothing has arrived, and null for a read
  // that failed, which brings up the retry. An empty array is a good answer with nothing in it.
  const {
    data: rondas,
    isPending,
    isFetching,
    refetch,
  } = useQuery({
    queryKey: ['cocina-terminadas', cocina.branchId],
    // Hands over the ids of the rounds on screen as they are when the read starts. They are not
    // part of the key, so a change in comandas does not by itself read the list again. With gcTime
    // at 0 the result is dropped once the dialog is gone, and the next opening starts afresh.
    queryFn: () => cocina.cargarTerminadas(new Set(comandas.map(({ id }) => id))),
    gcTime: 0,
  })

  async function reabrir(ronda: string) {
    setAbriendo(ronda)
    const abierta = await cocina.reabrirComanda(ronda)
    setAbriendo(null)
    // Closes only on a truthy answer. Clearing abriendo beforehand is what frees the buttons when
    // the round was not reopened.
    if (abierta) onCerrar()
  }

  return (
    <Dialogo abierto onCambio={onCerrar} titulo="Reabrir comanda">
      {isPending && (
        <div role="status" aria-label="Cargando" className="grid gap-2">
          <Esqueleto className="h-16 rounded-xl" />
          <Esqueleto className="h-16 rounded-xl" />
          <Esqueleto className="h-16 rounded-xl" />
        </div>
      )}
      {rondas === null && (
        <EstadoFallido
          titulo="No se pudieron leer las comandas"
          onReintentar={refetch}
          reintentando={isFetching}
        />
      )}
      {rondas?.length === 0 && (
        <EstadoVacio icono={ClipboardCheck} titulo="No hay comandas completadas recientes" />
      )}
      <ul className="grid gap-2">
        {rondas?.map((ronda) => (
          <li key={ronda.batch_id}>
            <button
              type="button"
              disabled={abriendo !== null}
              aria-busy={abriendo === ronda.batch_id}
              onClick={() => reabrir(ronda.batch_id)}
              className="flex min-h-16 w-full items-center justify-between gap-4 rounded-xl border px-4 py-2 text-left text-lg active:bg-accent disabled:opacity-60"
            >
              <span>
                <span className="block text-xl font-bold">{deQuien(ronda)}</span>
                <span className="text-muted-foreground">{cuantos(ronda.item_count, 'producto')}</span>
              </span>
              <span className="font-semibold whitespace-nowrap tabular-nums">
                {horaCorta(ronda.completed_at)}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </Dialogo>
  )
}
