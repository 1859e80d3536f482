import { ChevronDown } from 'lucide-react'
import { formatearCambio, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { Indicadores } from '@/reports/inteligencia/calcularIndicadores.ts'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'
import { useHastaLaVista } from '@/ui/useHastaLaVista.tsx'

/** What the promotions cost and brought in, and what was taken off by hand. */
export function RendimientoPromociones({ promos, cortesias }: Pick<Indicadores, 'promos' | 'cortesias'>) {
  return (
    <Seccion titulo="Rendimiento de promociones">
      {promos.length === 0 ? (
        <p className="text-sm text-muted-foreground">Sin promociones aplicadas en el período.</p>
      ) : (
        <Tabla>
          <thead>
            <tr>
              <CeldaTitulo>Promoción</CeldaTitulo>
              {['Pedidos', 'Descuento dado', 'Ventas generadas'].map((titulo) => (
                <CeldaTitulo key={titulo} className="text-right @max-md:pl-0 @max-md:whitespace-normal">
                  {titulo}
                </CeldaTitulo>
              ))}
            </tr>
          </thead>
          <tbody>
            {promos.map(({ reason, pedidos, descuento, ventas }) => (
              <Fila key={reason}>
                <Celda className="wrap-anywhere @md:min-w-40">{reason}</Celda>
                <Celda className="text-right">{pedidos}</Celda>
                <Celda className="text-right whitespace-nowrap text-destructive">
                  {formatearCambio(-descuento, 'lista')}
                </Celda>
                <Celda className="text-right font-medium">{formatearMoneda(ventas, 'lista')}</Celda>
              </Fila>
            ))}
          </tbody>
        </Tabla>
      )}
      {cortesias.pedidos > 0 && <DescuentosAMano {...cortesias} />}
    </Seccion>
  )
}

function DescuentosAMano({ pedidos, descuento, detalle }: Indicadores['cortesias']) {
  const { visibles, fin } = useHastaLaVista(detalle, '', 'li')
  return (
    <details className="group rounded-xl border text-sm">
      <summary className="flex min-h-11 cursor-pointer list-none flex-wrap items-center justify-between gap-x-4 gap-y-0.5 rounded-xl px-4 py-2.5 hover:bg-accent [&::-webkit-details-marker]:hidden">
        <span className="font-medium">Cortesías, comida de personal y descuentos a mano</span>
        <span className="flex items-center gap-1 text-muted-foreground tabular-nums">
          {pedidos} pedidos · {formatearCambio(-descuento, 'lista')} · ver detalle
          <ChevronDown aria-hidden className="size-4 group-open:rotate-180" />
        </span>
      </summary>
      <ul className="max-h-80 divide-y overflow-y-auto border-t px-4">
        {visibles.map(({ motivo, descuento: monto }, lugar) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two orders may have the same reason and discount
          <li key={lugar} className="flex justify-between gap-4 py-2">
            <span className="min-w-0 wrap-anywhere">{motivo}</span>
            <span className="tabular-nums">{formatearCambio(-monto, 'lista')}</span>
          </li>
        ))}
        {fin}
      </ul>
      <p className="border-t px-4 py-3 text-muted-foreground">
        La comida del equipo conviene registrarla en Caja como “Comida de personal”: así aparece en el control
        del día, en Inicio.
      </p>
    </details>
  )
}
