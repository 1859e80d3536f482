import { useState } from 'react'
import { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import type { BodegaLeida } from '@/inventory/bodega/BodegaLeida.ts'
import { EditorLineasInsumo } from '@/inventory/bodega/EditorLineasInsumo.tsx'
import { estaEscrita, type LineaInsumo, lineaVacia, renglonesDe } from '@/inventory/bodega/LineaInsumo.ts'
import { costosRaros, totalDeCompra } from '@/inventory/compras/Compra.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { revisaLasCantidades } from '@/ui/leerNumero.ts'
import { Selector } from '@/ui/Selector.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'

/** Stands in the list for a purchase from nobody in particular. */
const SIN_PROVEEDOR = 'ninguno'

interface FormularioCompraProps {
  readonly bodega: BodegaLeida
  readonly onRegistrada: () => void
  readonly releer: () => unknown
}

interface FormaCompra {
  readonly supplier_id: string | undefined
  /** The day of the purchase; null is today, whichever day that is by then, since the form may stand open for days. */
  readonly fecha: string | null
  readonly factura: string
  readonly notas: string
  readonly actualizarCosto: boolean
  readonly lineas: readonly LineaInsumo[]
}

const compraNueva = (): FormaCompra => ({
  supplier_id: undefined,
  fecha: null,
  factura: '',
  notas: '',
  actualizarCosto: true,
  lineas: [lineaVacia()],
})

/** What a supplier has brought to the warehouse. */
export function FormularioCompra({ bodega, onRegistrada, releer }: FormularioCompraProps) {
  const [forma, setForma] = useState(compraNueva)
  const [registrando, setRegistrando] = useState(false)
  const enviar = useEnvioUnico(releer)
  const cambiar = (cambios: Partial<FormaCompra>) => setForma({ ...forma, ...cambios })
  const fecha = forma.fecha ?? fechaHoyEnZona()
  usePreguntarPorCambios(forma.factura !== '' || forma.notas !== '' || forma.lineas.some(estaEscrita))

  async function registrarCompraBodega(): Promise<void> {
    if (!bodega.id) return
    const items = renglonesDe(forma.lineas, bodega.insumos)
    if (!items) return avisar.error(revisaLasCantidades())
    if (items.length === 0) return avisar.error('Agrega al menos un insumo con cantidad.')
    const raros = costosRaros(items, bodega)
    const seguir =
      raros.length === 0 ||
      (await confirmar({
        titulo: '¿Está bien el costo?',
        texto: 'Va el costo de una unidad, no el total. No se parece a lo que costaba:',
        lista: raros,
        accion: 'Registrar así',
        regreso: 'Corregir',
      }))
    if (!seguir) return
    setRegistrando(true)
    const envio = await enviar('bodega_registrar_compra', {
      p_bodega: bodega.id,
      p_supplier: forma.supplier_id ?? null,
      p_fecha: fecha || null,
      p_factura: forma.factura,
      p_notas: forma.notas,
      p_items: items.map((item) => ({ ...item })),
      p_actualizar_costo: forma.actualizarCosto,
    })
    setRegistrando(false)
    if (!envio.hecho) return avisar.error(envio.mensaje)
    avisar.exito('Entrada registrada en bodega')
    setForma(compraNueva())
    onRegistrada()
  }

  return (
    <Tarjeta className="@container">
      {/* No form: Enter in one of its many fields would register half a purchase. */}
      <div className="grid grid-cols-1 gap-5">
        <div>
          <h2 className="font-semibold">Entrada a bodega (compra a proveedor)</h2>
          <p className="text-sm text-muted-foreground">
            Captura en kg, L o piezas con el costo por esa unidad.
          </p>
        </div>
        <div className="grid grid-cols-2 gap-4 @md:grid-cols-3">
          <Campo etiqueta="Proveedor" className="@max-md:col-span-2">
            <Selector
              valor={forma.supplier_id}
              onCambio={(id) => cambiar({ supplier_id: id === SIN_PROVEEDOR ? undefined : id })}
              opciones={[
                ...bodega.proveedores.map(({ id, name }) => ({ valor: id, etiqueta: name })),
                { valor: SIN_PROVEEDOR, etiqueta: 'Sin proveedor' },
              ]}
              placeholder="Elige proveedor"
            />
          </Campo>
          <Campo etiqueta="Fecha">
            <EntradaFecha valor={fecha} onCambio={(elegida) => cambiar({ fecha: elegida })} />
          </Campo>
          <Campo etiqueta="Factura / nota">
            <Entrada
              placeholder="Opcional"
              value={forma.factura}
              onChange={(evento) => cambiar({ factura: evento.target.value })}
            />
          </Campo>
        </div>
        <EditorLineasInsumo
          lineas={forma.lineas}
          onCambio={(lineas) => cambiar({ lineas })}
          insumos={bodega.insumos}
          modo={{ tipo: 'compra' }}
        />
        <AreaTexto
          aria-label="Notas"
          placeholder="Notas (opcional)"
          value={forma.notas}
          onChange={(evento) => cambiar({ notas: evento.target.value })}
          className="min-h-18"
        />
        <Casilla valor={forma.actualizarCosto} onCambio={(actualizarCosto) => cambiar({ actualizarCosto })}>
          Actualizar el costo de los insumos (y de los preparados que los usan) con el costo promedio
        </Casilla>
        {/* As an expense it would count twice: the branch pays for what it receives. */}
        <p className="text-sm text-muted-foreground">
          El pago no es un gasto: anótalo en los saldos de Contabilidad.
        </p>
        <div className="flex flex-wrap items-center justify-between gap-3 border-t pt-5">
          <p className="text-lg tabular-nums">
            Total <span className="font-semibold">{formatearMoneda(totalDeCompra(forma.lineas))}</span>
          </p>
          <Button
            ocupado={registrando}
            onClick={() => void registrarCompraBodega()}
            className="max-sm:w-full"
          >
            Registrar entrada
          </Button>
        </div>
      </div>
    </Tarjeta>
  )
}
