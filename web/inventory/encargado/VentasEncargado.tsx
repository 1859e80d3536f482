import { Receipt } from 'lucide-react'
import { useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import {
  agruparCuentas,
  type CuentaEncargado,
  type PedidoEncargado,
  type Periodo,
  sumar,
} from '@/inventory/encargado/CuentaEncargado.ts'
import { DialogoEliminarCuenta } from '@/inventory/encargado/DialogoEliminarCuenta.tsx'
import { FilaCuenta } from '@/inventory/encargado/FilaCuenta.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Segmentos } from '@/ui/Segmentos.tsx'
import { CeldaTitulo, Tabla } from '@/ui/Tabla.tsx'
import { usePorTramos } from '@/ui/usePorTramos.tsx'

interface VentasEncargadoProps {
  /** The orders of the chosen period; undefined while they are read. */
  readonly pedidos: readonly PedidoEncargado[] | undefined
  readonly periodo: Periodo
  readonly onPeriodo: (periodo: Periodo) => void
  readonly onCambio: () => void
}

/** What the branch has sold, account by account. */
export function VentasEncargado({ pedidos, periodo, onPeriodo, onCambio }: VentasEncargadoProps) {
  const [desplegadas, setDesplegadas] = useState<ReadonlySet<string>>(new Set())
  const [porEliminar, setPorEliminar] = useState<CuentaEncargado | null>(null)
  const cuentas = agruparCuentas(pedidos ?? [])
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
      <Seccion titulo="Detalle de Ventas">
        {!pedidos ? (
          <EsqueletoLista />
        ) : cuentas.length === 0 ? (
          <EstadoVacio icono={Receipt} titulo="No hay ventas en el período seleccionado" />
        ) : (
          <Tabla>
            <thead>
              <tr>
                <CeldaTitulo className="w-0">
                  <span className="sr-only">Detalle</span>
                </CeldaTitulo>
                <CeldaTitulo className="pl-1 sm:pl-2">Mesa / Tipo</CeldaTitulo>
                <CeldaTitulo className="text-right @max-2xl:hidden">Pedidos</CeldaTitulo>
                <CeldaTitulo className="@max-md:hidden">Estado</CeldaTitulo>
                <CeldaTitulo className="@max-2xl:hidden">Pago</CeldaTitulo>
                <CeldaTitulo className="text-right">Total</CeldaTitulo>
                <CeldaTitulo className="w-0">
                  <span className="sr-only">Eliminar</span>
                </CeldaTitulo>
              </tr>
            </thead>
            <tbody>
              {visibles.map((cuenta) => (
                <FilaCuenta
                  key={cuenta.key}
                  cuenta={cuenta}
                  desplegada={desplegadas.has(cuenta.key)}
                  onDesplegar={() => desplegar(cuenta.key)}
                  onEliminar={() => setPorEliminar(cuenta)}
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
          onIntentado={onCambio}
          onCerrar={() => setPorEliminar(null)}
        />
      )}
    </div>
  )
}

function Cifras({ cuentas }: { readonly cuentas: readonly CuentaEncargado[] | undefined }) {
  const total = sumar(cuentas ?? [], ({ totalAmount }) => totalAmount)
  const cerradas = cuentas?.filter(({ isClosed }) => isClosed).length ?? 0
  const cifra = (valor: string | number) => (cuentas ? valor : '—')
  return (
    <StatStrip
      items={[
        { etiqueta: 'Total ventas', valor: cifra(formatearImporte(total)) },
        { etiqueta: 'Cuentas cerradas', valor: cifra(cerradas) },
        { etiqueta: 'Cuentas abiertas', valor: cifra((cuentas?.length ?? 0) - cerradas) },
        {
          etiqueta: 'Ticket promedio',
          valor: cifra(formatearImporte(cuentas?.length ? total / cuentas.length : 0)),
        },
      ]}
    />
  )
}
