import { StatStrip } from '@/core/marco/StatStrip.tsx'
import type { Indicadores } from '@/reports/inteligencia/calcularIndicadores.ts'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/** How many came back. */
export function ClientesNuevos({ de }: { readonly de: Indicadores }) {
  return (
    <Tarjeta className="grid content-start gap-4">
      <h2 className="font-semibold">Clientes: nuevos vs recurrentes</h2>
      <StatStrip
        className="-mx-3 sm:mx-0"
        items={[
          { etiqueta: 'Nuevos', valor: de.nuevos },
          { etiqueta: 'Recurrentes', valor: de.recurrentes, tono: 'success' },
          {
            etiqueta: 'Recompra',
            valor: `${Math.round(de.repeatRate)}%`,
            nota: 'ya te habían comprado antes',
          },
        ]}
      />
      <p className="text-sm text-muted-foreground tabular-nums">
        Solo cuenta {de.identificados} de {de.pedidosCur} pedidos ({Math.round(de.identificadosPct)} %) que
        tienen cliente identificado. En Caja: {de.identificadosCaja} de {de.pedidosCaja} cobros llevaron el
        celular del cliente.
      </p>
    </Tarjeta>
  )
}
