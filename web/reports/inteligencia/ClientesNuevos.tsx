import { StatStrip } from '@/core/marco/StatStrip.tsx'
import type { Indicadores } from '@/reports/inteligencia/calcularIndicadores.ts'
import { Seccion } from '@/ui/Seccion.tsx'

/** How many came back. */
export function ClientesNuevos({ de }: { readonly de: Indicadores }) {
  return (
    <Seccion titulo="Clientes: nuevos vs recurrentes">
      <StatStrip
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
    </Seccion>
  )
}
