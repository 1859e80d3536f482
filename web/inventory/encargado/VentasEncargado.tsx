import { Receipt } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { nombreDeCuenta } from '@/core/pedidos/tiposDePedido.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { agruparVentas, type CuentaVendida } from '@/inventory/cuentas/CuentaVendida.ts'
import { DialogoEliminarCuenta } from '@/inventory/cuentas/DialogoEliminarCuenta.tsx'
import { FilaCuenta, TitulosDeCuentas } from '@/inventory/cuentas/FilaCuenta.tsx'
import { PagoDeCuenta } from '@/inventory/cuentas/PagoDeCuenta.tsx'
import { DetalleDePedidos } from '@/inventory/encargado/DetalleDePedidos.tsx'
import type { PedidoEncargado } from '@/inventory/encargado/leerVentas.ts'
import { esDeHoy, type Periodo } from '@/inventory/encargado/periodoEncargado.ts'
import { montoACobrar } from '@/payments/montoACobrar.ts'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Segmentos } from '@/ui/Segmentos.tsx'
import { Tabla } from '@/ui/Tabla.tsx'
import { usePorTramos } from '@/ui/usePorTramos.tsx'

interface VentasEncargadoProps {
  /** The orders of the chosen period; undefined while they are read. */
  readonly pedidos: readonly PedidoEncargado[] | undefined
  readonly periodo: Periodo
  readonly onPeriodo: (periodo: Periodo) => void
  readonly onCambio: () => void
  /** Stands between the figures and their accounts. */
  readonly children: ReactNode
}

/** What the branch has sold, account by account. */
export function VentasEncargado({ pedidos, periodo, onPeriodo, onCambio, children }: VentasEncargadoProps) {
  const [desplegadas, setDesplegadas] = useState<ReadonlySet<string>>(new Set())
  const [porEliminar, setPorEliminar] = useState<CuentaVendida | null>(null)
  const cuentas = agruparVentas((pedidos ?? []).toSorted(porHora))
  const { visibles, verMas } = usePorTramos(cuentas)

  function desplegar(key: string): void {
    const nuevas = new Set(desplegadas)
    if (!nuevas.delete(key)) nuevas.add(key)
    setDesplegadas(nuevas)
  }

  return (
    <div className="grid grid-cols-1 gap-5">
      <Segmentos
        aria-label="Período"
        valor={periodo}
        onCambio={onPeriodo}
        opciones={[
          { valor: 'hoy', etiqueta: 'Hoy' },
          { valor: 'semana', etiqueta: 'Últimos 7 días' },
        ]}
        className="sm:w-80"
      />
      <Cifras cuentas={pedidos && cuentas} />
      {children}
      <Seccion titulo="Detalle de Ventas">
        {!pedidos ? (
          <EsqueletoLista />
        ) : cuentas.length === 0 ? (
          <EstadoVacio icono={Receipt} titulo="No hay ventas en el período seleccionado" />
        ) : (
          <Tabla>
            <TitulosDeCuentas pago="Pago" />
            <tbody>
              {visibles.map((cuenta) => (
                <FilaCuenta
                  key={cuenta.key}
                  cuenta={cuenta}
                  nombre={nombreDeCuenta(cuenta)}
                  pago={<Pago metodo={cuenta.paymentMethod} />}
                  desplegada={desplegadas.has(cuenta.key)}
                  onDesplegar={() => desplegar(cuenta.key)}
                  detalle={<DetalleDePedidos pedidos={cuenta.orders} />}
                  onEliminar={esDeHoy(cuenta.firstOrderDate) ? () => setPorEliminar(cuenta) : undefined}
                />
              ))}
            </tbody>
          </Tabla>
        )}
        {verMas}
      </Seccion>
      {porEliminar && (
        <DialogoEliminarCuenta
          cuenta={porEliminar}
          advertencia={({ orders, totalAmount }) =>
            `Esta acción quedará registrada. Se eliminarán ${orders.length} pedido(s) por un total de ${formatearImporte(totalAmount)}.`
          }
          etiqueta="Justificación (obligatoria)"
          ejemplo="Escribe el motivo de la eliminación..."
          siFalla="No se pudo eliminar la venta. Revisa tu conexión e intenta de nuevo."
          onIntentado={onCambio}
          onCerrar={() => setPorEliminar(null)}
        />
      )}
    </div>
  )
}

const porHora = (uno: PedidoEncargado, otro: PedidoEncargado) =>
  Date.parse(uno.created_at) - Date.parse(otro.created_at)

function Pago({ metodo }: { readonly metodo: string | null }) {
  if (!metodo) return '-'
  const escrito = conMayuscula(metodo.replace('_', ' '))
  return <PagoDeCuenta metodo={metodo} etiqueta={metodo === 'mixto' ? 'Pago dividido' : escrito} />
}

/** Sold is what was paid, as on the administration's screens; what is still owed stands apart. */
function Cifras({ cuentas }: { readonly cuentas: readonly CuentaVendida<PedidoEncargado>[] | undefined }) {
  const cerradas = cuentas?.filter(({ isClosed }) => isClosed) ?? []
  const abiertas = cuentas?.filter(({ isClosed }) => !isClosed) ?? []
  const total = cerradas.reduce((suma, { totalAmount }) => suma + totalAmount, 0)
  const porCobrar = abiertas
    .flatMap(({ orders }) => orders.map(montoACobrar))
    .reduce((suma, { pagado, monto }) => suma + (pagado ? 0 : monto), 0)
  const cifra = (valor: string | number) => (cuentas ? valor : '—')
  return (
    <StatStrip
      items={[
        { etiqueta: 'Total ventas', valor: cifra(formatearImporte(total)) },
        { etiqueta: 'Cuentas cerradas', valor: cifra(cerradas.length) },
        {
          etiqueta: 'Cuentas abiertas',
          valor: cifra(abiertas.length),
          ...(abiertas.length > 0 && { nota: `${formatearImporte(porCobrar)} por cobrar` }),
        },
        {
          etiqueta: 'Ticket promedio',
          valor: cifra(formatearImporte(cerradas.length > 0 ? total / cerradas.length : 0)),
        },
      ]}
    />
  )
}
