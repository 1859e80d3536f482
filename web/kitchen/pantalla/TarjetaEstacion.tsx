import { BookOpen, Check } from 'lucide-react'
import { memo } from 'react'
import { notaDePlatillo } from '@/core/pedidos/notaDePlatillo.ts'
import type { PlatilloCocina } from '@/kitchen/comandas/ComandaPantalla.ts'
import { AvisosComanda, LineasCanceladas } from '@/kitchen/pantalla/AvisosComanda.tsx'
import { CabezaComanda, useEstadoTiempo } from '@/kitchen/pantalla/CabezaComanda.tsx'
import { NotasPlatillo } from '@/kitchen/pantalla/NotasPlatillo.tsx'
import { categoriaDe, ordenarPlatillos } from '@/kitchen/pantalla/ordenCategoria.ts'
import { estiloTarjeta, seVeIgual, type TarjetaProps } from '@/kitchen/pantalla/tarjeta.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaEstacionProps extends TarjetaProps {
  readonly verDetalle: (platillo: PlatilloCocina) => void
}

/** A round for whoever cooks it. */
export const TarjetaEstacion = memo(function TarjetaEstacion({
  comanda,
  lugar,
  tachados,
  datos,
  verDetalle,
}: TarjetaEstacionProps) {
  const hecha = comanda.items.length > 0 && comanda.items.every(({ id }) => tachados.has(id))
  const tarde = useEstadoTiempo(comanda, datos.umbrales) === 'tarde'
  const platillos = ordenarPlatillos(comanda.items, datos)
  return (
    <li className={unirClases(estiloTarjeta, hecha ? 'opacity-50 grayscale' : tarde && 'border-red-600')}>
      <CabezaComanda comanda={comanda} lugar={lugar} umbrales={datos.umbrales} />
      <div className="grid gap-2 p-3">
        <AvisosComanda comanda={comanda} />
        {platillos.map((platillo, i) => {
          const tachado = tachados.has(platillo.id)
          const nota = notaDePlatillo(platillo.product_name, platillo.notes)
          const categoria = categoriaDe(platillo, datos)
          const anterior = platillos[i - 1]
          const empieza = !anterior || categoriaDe(anterior, datos) !== categoria
          return (
            <div key={platillo.id}>
              {empieza && categoria && (
                <h3 className="mt-1 mb-1 border-b pb-0.5 font-sans text-sm font-bold tracking-wide text-muted-foreground uppercase">
                  {categoria}
                </h3>
              )}
              <div className="flex items-start">
                <div className="min-w-0 flex-1 pt-1">
                  <p
                    className={unirClases(
                      'text-[1.375rem]/snug font-bold break-words',
                      tachado && 'text-muted-foreground line-through',
                    )}
                  >
                    {tachado && <Check aria-label="Listo" className="mr-1 inline size-5 text-success" />}
                    {platillo.quantity}x {platillo.product_name}
                  </p>
                  {nota && <NotasPlatillo nota={nota} cantidad={platillo.quantity} tachado={tachado} />}
                </div>
                <button
                  type="button"
                  aria-label={`Ver detalle de ${platillo.product_name}`}
                  title="Ver detalle"
                  onClick={() => verDetalle(platillo)}
                  className="-mr-3 grid size-11 shrink-0 place-items-center rounded-lg text-muted-foreground active:bg-accent"
                >
                  <BookOpen aria-hidden className="size-5" />
                </button>
              </div>
            </div>
          )
        })}
        <LineasCanceladas cancelados={comanda.cancelados} />
      </div>
    </li>
  )
}, seVeIgual)
