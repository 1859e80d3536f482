/*
 * Shows the transfers as cards and opens the dialogs that act on them. The estado of a transfer
 * decides what its card offers: cancelling while it is enviado, correcting once it is recibido,
 * and nothing when it is cancelado. The cards just report the clicks; ListaTraspasos remembers the
 * chosen transfer and mounts the matching dialog. Both dialogs get onCambio, through which the
 * parent learns that the list may have changed.
 */
import { useState } from 'react'
import { formatearCantidad } from '@/core/cantidades/unidades.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { momentoDelEquipo } from '@/inventory/cantidades/momentoDelEquipo.ts'
import { DialogoCancelarTraspaso } from '@/inventory/traspasos/DialogoCancelarTraspaso.tsx'
import { DialogoRecepcion } from '@/inventory/traspasos/DialogoRecepcion.tsx'
import { type Traspaso, tieneDiferencia, valorDeTraspaso } from '@/inventory/traspasos/Traspaso.ts'
import { Button } from '@/ui/Button.tsx'
import { Insignia, type TonoInsignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface ListaTraspasosProps {
  /**
   * Shown in the order given; nothing is sorted or filtered here.
   */
  readonly traspasos: readonly Traspaso[]
  readonly onCambio: () => void
}

/**
 * Pairs the label with the tone of the badge. As the Record is keyed by estado, adding a state to
 * the type fails to compile until it has an entry here.
 */
const ESTADOS: Readonly<Record<Traspaso['estado'], readonly [etiqueta: string, tono: TonoInsignia]>> = {
  enviado: ['En camino', 'info'],
  recibido: ['Recibido', 'exito'],
  cancelado: ['Cancelado', 'neutro'],
}

/** What was sent to the branches, and what of it arrived. */
export function ListaTraspasos({ traspasos, onCambio }: ListaTraspasosProps) {
  // Holds the transfer as it was when its button was pressed, and null while the dialog is closed.
  // A renewed list does not replace it.
  const [porCancelar, setPorCancelar] = useState<Traspaso | null>(null)
  // Kept apart from porCancelar because it opens another dialog. Going back to null unmounts
  // DialogoRecepcion, so the next correction starts from the amounts of the transfer chosen then
  // and not from what was typed before.
  const [porCorregir, setPorCorregir] = useState<Traspaso | null>(null)
  return (
    <Seccion titulo="Envíos a sucursales">
      {traspasos.length === 0 && <p className="text-sm text-muted-foreground">Aún no hay envíos.</p>}
      {traspasos.map((traspaso) => (
        <FichaTraspaso
          key={traspaso.id}
          traspaso={traspaso}
          onCancelar={() => setPorCancelar(traspaso)}
          onCorregir={() => setPorCorregir(traspaso)}
        />
      ))}
      {porCancelar && (
        <DialogoCancelarTraspaso
          traspaso={porCancelar}
          onCancelado={onCambio}
          onCerrar={() => setPorCancelar(null)}
        />
      )}
      {porCorregir && (
        <DialogoRecepcion
          corrige
          traspaso={porCorregir}
          onRecibido={onCambio}
          onCerrar={() => setPorCorregir(null)}
        />
      )}
    </Seccion>
  )
}

interface FichaTraspasoProps {
  readonly traspaso: Traspaso
  readonly onCancelar: () => void
  readonly onCorregir: () => void
}

/**
 * Keeps no state of its own. The badge, the buttons and the marked lines all follow from the
 * transfer, so a card changes when the parent passes a new one.
 */
function FichaTraspaso({ traspaso, onCancelar, onCorregir }: FichaTraspasoProps) {
  const { folio, branch, enviado_at, estado, items, notas_recepcion } = traspaso
  // Counts lines, not amounts: a transfer of three lines of which one arrived 4 kg short shows 1.
  const diferencias = items.filter(tieneDiferencia).length
  // The type rules out other states, but a value from the backend is not checked against it at run
  // time. An unknown one would borrow the badge of cancelado instead of breaking the
  // destructuring, and it would get no button, since those compare estado itself.
  const [etiqueta, tono] = ESTADOS[estado] ?? ESTADOS.cancelado
  // A line tells what arrived unless cantidad_recibida is null. The comparison with null matters,
  // as an amount of 0 means that nothing came and has to be shown. The name of the branch is left
  // blank when the transfer comes without one.
  return (
    <article className="grid gap-2 rounded-xl border bg-card p-4 text-sm tabular-nums">
      <div className="flex flex-wrap items-center gap-2">
        <h3 className="mr-auto font-medium">
          #{folio} → {branch?.name} · {momentoDelEquipo(enviado_at)} ·{' '}
          {formatearMoneda(valorDeTraspaso(traspaso))}
        </h3>
        <Insignia tono={tono}>{etiqueta}</Insignia>
        {diferencias > 0 && <Insignia tono="alerta">{diferencias} con diferencia</Insignia>}
        {estado === 'enviado' && (
          <Button
            variant="outline"
            size="sm"
            aria-label={`Cancelar el envío #${folio}`}
            onClick={onCancelar}
            className="pointer-coarse:h-11"
          >
            Cancelar
          </Button>
        )}
        {estado === 'recibido' && (
          <Button
            variant="ghost"
            size="sm"
            aria-label={`Corregir lo que llegó del envío #${folio}`}
            onClick={onCorregir}
            className="pointer-coarse:h-11"
          >
            Corregir
          </Button>
        )}
      </div>
      <ul className="text-muted-foreground">
        {items.map((item) => (
          <li key={item.id} className={unirClases(tieneDiferencia(item) && 'font-medium text-warning')}>
            {item.ingredient.name}: {formatearCantidad(item.cantidad_enviada, item.ingredient.unit)}
            {item.cantidad_recibida !== null &&
              ` · llegó ${formatearCantidad(item.cantidad_recibida, item.ingredient.unit)}`}
          </li>
        ))}
      </ul>
      {notas_recepcion && <p className="text-pretty">Nota: {notas_recepcion}</p>}
    </article>
  )
}
