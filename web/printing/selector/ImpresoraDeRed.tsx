/*
 * Shows the fields for a network printer's address and, where the till can search, the list of
 * printers found. Typed changes go out through onCambio as partial forms with one field each,
 * while a pick from the list goes through onElegir with host and port together. The port field
 * keeps digits only, so "91x00" becomes 9100; an emptied field becomes 0, which is shown as blank
 * again.
 */
import { BuscadorDeRed } from '@/printing/selector/BuscadorDeRed.tsx'
import type { ParteDeForma } from '@/printing/selector/ParteDeForma.ts'
import { puedeBuscarEnRed } from '@/printing/transporte/buscarComanderasEnRed.ts'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface ImpresoraDeRedProps extends ParteDeForma {
  /** Another printer was chosen, not typed. */
  readonly onElegir: ParteDeForma['onCambio']
}

/** A printer that every till of the house reaches by its address. */
export function ImpresoraDeRed({ idBase, valor, onCambio, onElegir }: ImpresoraDeRedProps) {
  // Decides both the search panel and the wording of the help text, which offers typing as the
  // alternative only when there is a search to choose instead.
  const busca = puedeBuscarEnRed()
  return (
    <div className="grid gap-3">
      <div className="flex gap-2">
        <Campo id={`${idBase}-ip`} etiqueta="IP de la impresora" className="min-w-0 flex-1">
          <Entrada
            inputMode="decimal"
            autoComplete="off"
            spellCheck={false}
            placeholder="192.168.1.50"
            value={valor.host}
            onChange={(evento) => onCambio({ host: evento.target.value.trim() })}
          />
        </Campo>
        <Campo id={`${idBase}-puerto`} etiqueta="Puerto" className="w-24">
          <Entrada
            inputMode="numeric"
            autoComplete="off"
            value={valor.puerto || ''}
            onChange={(evento) => onCambio({ puerto: Number(evento.target.value.replace(/\D/g, '')) })}
          />
        </Campo>
      </div>
      {busca && <BuscadorDeRed valor={valor} onElegir={onElegir} />}
      <p className="text-sm text-muted-foreground">
        {busca && 'O escribe la IP. '}
        La IP sale en la hoja de prueba de la impresora (mantén presionado FEED al encenderla). Lo ideal es
        dejarla fija en el módem. Imprime desde cualquier Caja de la sucursal conectada a la misma red.
      </p>
    </div>
  )
}
