import { Truck } from 'lucide-react'
import { useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { momentoDelEquipo } from '@/inventory/cantidades/momentoDelEquipo.ts'
import { DialogoRecepcion } from '@/inventory/traspasos/DialogoRecepcion.tsx'
import type { TraspasoPorRecibir } from '@/inventory/traspasos/Traspaso.ts'
import { Button } from '@/ui/Button.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/** What the warehouse has sent to the branch and nobody has counted yet. Nothing, where there is nothing. */
export function TraspasosPorRecibir() {
  const { currentBranchId: branchId } = useBranch()
  const [abierto, setAbierto] = useState<TraspasoPorRecibir | null>(null)
  const { datos, cargar } = useLectura({
    clave: ['traspasos-por-recibir', branchId],
    leer: () => leerPorRecibir(branchId ?? ''),
    activa: branchId !== null,
  })
  const traspasos = datos ?? []
  const { hueco, medir } = useLugarGuardado('traspasos-por-recibir', datos && datos.length > 0)
  if (traspasos.length === 0 && !abierto) return hueco
  return (
    <Tarjeta ref={medir} className="grid gap-1 border-2 border-enfasis px-4 py-2.5">
      <h2 className="flex items-center gap-2 font-semibold">
        <Truck aria-hidden className="size-5 shrink-0 text-enfasis" />
        Envíos de bodega por recibir
      </h2>
      <ul className="divide-y">
        {traspasos.map((traspaso) => (
          <li key={traspaso.id} className="flex items-center justify-between gap-3 py-2 first:pt-0 last:pb-0">
            <div className="min-w-0 flex-1 text-sm">
              <p className="tabular-nums">
                <span className="font-medium">Envío #{traspaso.folio}</span> ·{' '}
                {momentoDelEquipo(traspaso.enviado_at)} · {cuantos(traspaso.items.length, 'insumo')}
              </p>
              {traspaso.notas && <p className="text-pretty text-muted-foreground">{traspaso.notas}</p>}
            </div>
            <Button aria-label={`Recibir el envío #${traspaso.folio}`} onClick={() => setAbierto(traspaso)}>
              Recibir
            </Button>
          </li>
        ))}
      </ul>
      {abierto && (
        <DialogoRecepcion
          key={abierto.id}
          traspaso={abierto}
          onRecibido={() => void cargar()}
          onCerrar={() => setAbierto(null)}
        />
      )}
    </Tarjeta>
  )
}

async function leerPorRecibir(branchId: string): Promise<TraspasoPorRecibir[]> {
  const { data } = await clienteBackend
    .from('traspasos')
    .select(
      'id, folio, enviado_at, notas, items:traspaso_items(id, cantidad_enviada, ingredient:ingredients(name, unit))',
    )
    .eq('branch_id', branchId)
    .eq('estado', 'enviado')
    .order('enviado_at')
    .order('id', { referencedTable: 'items' })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data
}
