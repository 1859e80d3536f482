/*
 * Draws a sample income statement on a slip of paper, with three small figures under it. The
 * amounts are fixed, preformatted strings and nothing is calculated, so whoever edits one must
 * keep the rest consistent by hand.
 */
import { clsx } from 'clsx'
import { Coins, FileText, Sparkles } from 'lucide-react'
import { MarcoMaqueta } from '@/platform/marketing/inicio/MarcoMaqueta.tsx'

/**
 * The rows add up: 482,300 − 151,920 − 198,450 = 131,930. The last one must stay at index 3,
 * because the markup picks the total's dashed rule, bold type and colour by that position.
 */
const RENGLONES = [
  ['Ventas', '$ 482,300'],
  ['Costo de insumos', '− $ 151,920'],
  ['Gastos y nómina', '− $ 198,450'],
  ['Utilidad', '$ 131,930'],
] as const

/**
 * The food cost agrees with the rows above: 151,920 / 482,300 is about 31.5%. Change both
 * together.
 */
const CIFRAS = [
  { icono: Coins, titulo: 'Ticket prom.', valor: '$ 312' },
  { icono: Sparkles, titulo: 'Top platillo', valor: 'Bowl' },
  { icono: FileText, titulo: 'Food cost', valor: '31.5%' },
]

/**
 * `icono` is renamed to `Icono` while destructuring because JSX treats a lowercase tag as an HTML
 * element, not a component.
 */
export function MaquetaResultados() {
  return (
    <MarcoMaqueta
      etiqueta="Ejemplo de estado de resultados de una sucursal con cifras ilustrativas"
      className="bg-niebla p-6 sm:p-12"
    >
      <div className="papel-cortado bg-white px-7 pt-8 pb-12 sm:px-9">
        <strong className="block font-display font-extrabold text-3xl leading-none">
          Estado de resultados
        </strong>
        <div className="mt-3 flex flex-wrap items-center justify-between gap-2 text-sm">
          <span className="rounded-full bg-marino/8 px-3 py-1 font-medium">Sucursal Centro · Octubre</span>
          <span className="text-muted-foreground">Cifras de ejemplo</span>
        </div>
        <div className="mt-6 space-y-3.5 text-lg tabular-nums">
          {RENGLONES.map(([nombre, monto], lugar) => (
            <div
              key={nombre}
              className={clsx(
                'flex justify-between gap-4',
                lugar === 3 && 'border-noche/35 border-t-2 border-dashed pt-4 font-bold text-xl',
              )}
            >
              <span>{nombre}</span>
              <span className={clsx(lugar === 3 && 'text-success')}>{monto}</span>
            </div>
          ))}
        </div>
      </div>
      <div className="mt-4 grid grid-cols-3 gap-3">
        {CIFRAS.map(({ icono: Icono, titulo, valor }) => (
          <div key={titulo} className="rounded-2xl bg-white p-4">
            <Icono className="size-5 text-enfasis" />
            <span className="mt-3 block text-muted-foreground text-xs">{titulo}</span>
            <strong className="block text-lg tabular-nums">{valor}</strong>
          </div>
        ))}
      </div>
    </MarcoMaqueta>
  )
}
