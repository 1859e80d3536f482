import { useCallback, useState } from 'react'
import type { ComandaPantalla, PlatilloCocina } from '@/kitchen/comandas/ComandaPantalla.ts'
import type { DatosEstacion } from '@/kitchen/comandas/useDatosEstacion.ts'
import { DetalleProductoCocina } from '@/kitchen/pantalla/DetalleProductoCocina.tsx'
import type { Umbrales } from '@/kitchen/pantalla/estadoTiempo.ts'
import { SinComandas } from '@/kitchen/pantalla/SinComandas.tsx'
import { TarjetaEstacion } from '@/kitchen/pantalla/TarjetaEstacion.tsx'
import { estiloTablero, tablero } from '@/kitchen/pantalla/tablero.ts'

interface VistaEstacionProps {
  readonly comandas: readonly ComandaPantalla[]
  readonly leidas: boolean
  readonly tachados: ReadonlySet<string>
  readonly datos: DatosEstacion
  readonly area: string | null
}

/** The rounds for those who cook them. */
export function VistaEstacion({ comandas, leidas, tachados, datos, area }: VistaEstacionProps) {
  const [detalle, setDetalle] = useState<PlatilloCocina | null>(null)
  const verDetalle = useCallback((platillo: PlatilloCocina) => setDetalle(platillo), [])
  return (
    <main className="flex min-h-0 flex-1 flex-col">
      <Leyenda umbrales={datos.umbrales} />
      <div className="min-h-0 flex-1 overflow-y-auto p-3">
        {comandas.length === 0 ? (
          <SinComandas
            leidas={leidas}
            texto={area ? `No hay comandas para ${area}` : 'Las nuevas comandas aparecerán aquí'}
          />
        ) : (
          <ul ref={tablero} className={estiloTablero}>
            {comandas.map((comanda, i) => (
              <TarjetaEstacion
                key={comanda.id}
                comanda={comanda}
                lugar={i + 1}
                tachados={tachados}
                datos={datos}
                verDetalle={verDetalle}
              />
            ))}
          </ul>
        )}
      </div>
      {detalle && (
        <DetalleProductoCocina
          productId={detalle.product_id}
          nombre={detalle.product_name}
          onCerrar={() => setDetalle(null)}
        />
      )}
    </main>
  )
}

function Leyenda({ umbrales: { amarillo, rojo } }: { readonly umbrales: Umbrales }) {
  const colores = [
    ['bg-emerald-600', `Menos de ${amarillo} min`],
    ['bg-yellow-400', `${amarillo}–${rojo} min`],
    ['bg-red-600', `${rojo}+ min (atrasada)`],
  ] as const
  return (
    <ul className="flex flex-wrap gap-x-5 gap-y-1 px-4 pt-2 text-sm text-muted-foreground max-sm:gap-x-3 max-sm:px-3 max-sm:text-xs">
      {colores.map(([color, texto]) => (
        <li key={color} className="flex items-center gap-1.5">
          <span aria-hidden className={`size-3 rounded-sm ${color}`} />
          {texto}
        </li>
      ))}
    </ul>
  )
}
