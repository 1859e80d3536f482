import { Check } from 'lucide-react'
import { memo, type Ref } from 'react'
import { notaDePlatillo } from '@/core/pedidos/notaDePlatillo.ts'
import { AvisosComanda, LineasCanceladas } from '@/kitchen/pantalla/AvisosComanda.tsx'
import { CabezaComanda, useEstadoTiempo } from '@/kitchen/pantalla/CabezaComanda.tsx'
import { NotasPlatillo } from '@/kitchen/pantalla/NotasPlatillo.tsx'
import { ordenarPlatillos } from '@/kitchen/pantalla/ordenCategoria.ts'
import { estiloTarjeta, seVeIgual, type TarjetaProps } from '@/kitchen/pantalla/tarjeta.ts'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { reposarLoMovido } from '@/ui/reposarLoMovido.ts'
import { unirClases } from '@/ui/unirClases.ts'
import { variosRef } from '@/ui/variosRef.ts'

const platillos = variosRef(mostrarQueSigue, reposarLoMovido)

interface TarjetaExpedidorProps extends TarjetaProps {
  readonly elegida: boolean
  readonly ref: Ref<HTMLLIElement> | null
  readonly elegir: (id: string) => void
  readonly tachar: (id: string, tachado: boolean) => void
}

/** A round for whoever hands it out: every dish can be crossed off. */
export const TarjetaExpedidor = memo(function TarjetaExpedidor({
  comanda,
  lugar,
  tachados,
  datos,
  elegida,
  ref,
  elegir,
  tachar,
}: TarjetaExpedidorProps) {
  const tarde = useEstadoTiempo(comanda, datos.umbrales) === 'tarde'
  return (
    <li
      ref={ref}
      className={unirClases(
        estiloTarjeta,
        'max-h-[70dvh]',
        elegida ? 'border-yellow-300 ring-4 ring-yellow-300' : tarde && 'border-red-600',
      )}
    >
      <button
        type="button"
        aria-pressed={elegida}
        onClick={() => elegir(comanda.id)}
        className="shrink-0 text-left focus-visible:-outline-offset-4"
      >
        <CabezaComanda comanda={comanda} lugar={lugar} umbrales={datos.umbrales} />
      </button>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: for fingers; the keyboard has the button above */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above */}
      <div
        ref={platillos}
        // A list that scrolls would be a stop of its own for the Tab key, on the way through forty rounds.
        tabIndex={-1}
        onClick={() => elegir(comanda.id)}
        className="grid min-h-0 auto-rows-max gap-1 overflow-y-auto p-1.5"
      >
        <AvisosComanda comanda={comanda} />
        {ordenarPlatillos(comanda.items, datos).map(({ id, quantity, product_name, notes }) => {
          const tachado = tachados.has(id)
          const nota = notaDePlatillo(product_name, notes)
          return (
            <label
              key={id}
              className="flex min-h-14 cursor-pointer touch-manipulation items-start gap-3 rounded-lg p-2 select-none active:bg-accent has-focus-visible:outline-2 has-focus-visible:outline-enfasis"
            >
              <input
                type="checkbox"
                checked={tachado}
                onChange={() => tachar(id, !tachado)}
                className="sr-only"
              />
              <span
                className={unirClases(
                  'grid size-9 shrink-0 place-items-center rounded-lg border-2',
                  tachado ? 'border-emerald-500 bg-emerald-600 text-white' : 'border-input',
                )}
              >
                {tachado && <Check aria-hidden className="size-7" strokeWidth={3.5} />}
              </span>
              <span className="min-w-0 flex-1">
                <span
                  className={unirClases(
                    'block pt-0.5 text-[1.375rem]/snug font-bold break-words',
                    tachado && 'text-muted-foreground line-through',
                  )}
                >
                  {quantity}x {product_name}
                </span>
                {nota && <NotasPlatillo nota={nota} cantidad={quantity} tachado={tachado} />}
              </span>
            </label>
          )
        })}
        <LineasCanceladas cancelados={comanda.cancelados} />
      </div>
    </li>
  )
}, seVeIgual)
