/*
 * Draws an area as one big button: a small sketch of its first tables above, its name and counts
 * below. Tables and open orders come from the parent; from them it derives the colour of each
 * small square and the numbers of free and occupied tables. A tap anywhere on the card opens the
 * area.
 */
import { estadosDeMesa } from '@/core/pedidos/estadosDePedido.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { colorDeMesa } from '@/service/croquis/colorDeMesa.ts'
import { conteoDeArea, estadoEnPlano } from '@/service/croquis/mesaOcupada.ts'
import { PuntoDeZona } from '@/service/croquis/PuntoDeZona.tsx'
import type { Zona } from '@/service/croquis/Zona.ts'
import type { Mesa } from '@/service/mesas/Mesa.ts'
import { Insignia } from '@/ui/Insignia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * Two rows of four, which is what the sketch has room for; a higher number would start a third row
 * at 95% of its height.
 */
const MESAS_EN_TARJETA = 8

interface TarjetaAreaProps {
  readonly zona: Zona
  readonly mesas: readonly Mesa[]
  readonly pedidos: readonly PedidoAbierto[]
  readonly mesaLista: (id: string) => boolean
  readonly onAbrir: () => void
}

/** An area with its first tables in small. */
export function TarjetaArea({ zona, mesas, pedidos, mesaLista, onAbrir }: TarjetaAreaProps) {
  const { libres, ocupadas } = conteoDeArea(mesas, pedidos)
  // Zero or less when every table fits, and then no remainder is shown; 11 tables give "+3 más".
  // The counts above still cover all the tables.
  const resto = mesas.length - MESAS_EN_TARJETA
  // The squares are laid out by their order in the list, not by their place on the plan: the
  // sixth, index 5, stands at 38% from the left and 60% from the top. The sketch is hidden from
  // screen readers, which get the name and the counts instead.
  return (
    <button
      type="button"
      onClick={onAbrir}
      style={{ borderColor: zona.color }}
      className="grid w-full gap-3 rounded-xl border-2 bg-card p-3 text-left select-none hover:bg-accent active:bg-accent"
    >
      <span aria-hidden className="relative block h-28">
        <span
          className={unirClases(
            'absolute inset-[10%]',
            zona.shape === 'circle' ? 'rounded-full' : 'rounded-lg',
          )}
          style={{ backgroundColor: `color-mix(in oklab, ${zona.color} 16%, transparent)` }}
        />
        {mesas.slice(0, MESAS_EN_TARJETA).map((mesa, lugar) => (
          <span
            key={mesa.id}
            className={unirClases(
              'absolute size-6 rounded-md',
              colorDeMesa[estadoEnPlano(mesa, pedidos, mesaLista)],
            )}
            style={{ left: `${20 + (lugar % 4) * 18}%`, top: `${25 + Math.floor(lugar / 4) * 35}%` }}
          />
        ))}
        {resto > 0 && (
          <span className="absolute right-1 bottom-0 text-xs text-muted-foreground tabular-nums">
            +{resto} más
          </span>
        )}
      </span>
      <span className="flex flex-wrap items-center gap-2">
        <PuntoDeZona zona={zona} />
        <span className="mr-auto font-semibold">{zona.name}</span>
        <Insignia tono={estadosDeMesa.libre.tono} className="tabular-nums">
          {cuantos(libres, 'libre')}
        </Insignia>
        {ocupadas > 0 && (
          <Insignia tono={estadosDeMesa.ocupada.tono} className="tabular-nums">
            {cuantos(ocupadas, 'ocupada')}
          </Insignia>
        )}
      </span>
    </button>
  )
}
