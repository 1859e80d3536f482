/*
 * Lets somebody record a stock movement by hand: goods in, goods out, or a physical count. What is
 * typed stays text in one state object until it is sent; then it is checked, converted to the
 * ingredient's own unit and sent through useEnvioUnico. An ajuste goes through fijarStock as a new
 * total, the other two as a signed difference. The dialog closes only after success, so after any
 * other outcome the typed values remain for another try.
 */
import { useState } from 'react'
import { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'
import { comoSeGuarda, factorDe, formatearCantidad, unidadesCaptura } from '@/core/cantidades/unidades.ts'
import { esCambio, useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { SelectorBuscable } from '@/core/seleccion/SelectorBuscable.tsx'
import { fijarStock } from '@/inventory/existencias/stock.ts'
import type { IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'
import {
  faltaEnMovimiento,
  MOVIMIENTO_NUEVO,
  type MovimientoEscrito,
  OPCIONES_MOVIMIENTO,
  quedaria,
} from '@/inventory/movimientos/MovimientoEscrito.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { CampoCantidad } from '@/ui/CampoCantidad.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'
import { leerNumero } from '@/ui/leerNumero.ts'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoMovimientoProps {
  readonly ingredientes: readonly IngredienteSucursal[]
  readonly branchId: string | null
  /** Called after a refusal too: the stock may have changed meanwhile. */
  readonly onEnviado: () => unknown
  readonly onCerrar: () => void
}

export function DialogoMovimiento({ ingredientes, branchId, onEnviado, onCerrar }: DialogoMovimientoProps) {
  const [escrito, setEscrito] = useState(MOVIMIENTO_NUEVO)
  // After a lost answer the stock may lack the quantity already. The form must not refuse to send the same movement
  // again because the rest does not suffice.
  const [sinRespuesta, setSinRespuesta] = useState(false)
  // Both ways of sending below go through this one function, which keeps a repeated try
  // recognisable as the same movement.
  const enviar = useEnvioUnico(onEnviado)
  const { volverAVer, aviso } = useLoVisto(async () => void (await onEnviado()))
  const { ingredienteId, tipo, cantidad, unidad, notas } = escrito
  // Looked up again on each render instead of being kept in state, so current_stock follows the
  // list when onEnviado has it read again.
  const ingrediente = ingredientes.find(({ id }) => id === ingredienteId)
  const unidades = unidadesCaptura(ingrediente?.unit)
  // Turns a typed quantity into the ingredient's own unit: with a factor of 0.001, a typed 500
  // becomes 0.5.
  const factor = factorDe(ingrediente?.unit, unidad)
  // Builds on the values of the current render, so changes that belong together must go into one
  // call.
  const cambiar = (cambios: Partial<MovimientoEscrito>) => setEscrito({ ...escrito, ...cambios })

  async function registrarMovimientoStock(): Promise<void> {
    const falta = faltaEnMovimiento(escrito, branchId)
    if (falta) return avisar.error(falta)
    // The check above looks only at the id. This one also covers an id that the list no longer
    // holds, and narrows both values for TypeScript.
    if (!ingrediente || !branchId) return
    const numero = comoSeGuarda(leerNumero(cantidad) * factor)
    // Taking out exactly what is there is allowed: with 5 in stock, 5 passes and 6 is refused.
    // Only a salida is checked, as an entrada adds and an ajuste replaces.
    if (tipo === 'salida' && ingrediente.current_stock < numero && !sinRespuesta) {
      return avisar.error('Stock insuficiente')
    }
    // The count travels with the stock that was on screen, while entrada and salida send a
    // difference: 5 goes out as 5 or as -5. Empty notes are sent as null.
    const envio =
      tipo === 'ajuste'
        ? await fijarStock(enviar, ingrediente.id, branchId, numero, notas || null, ingrediente.current_stock)
        : await enviar('apply_stock_movement', {
            p_branch_id: branchId,
            p_ingredient_id: ingrediente.id,
            p_delta: tipo === 'entrada' ? numero : -numero,
            p_type: tipo,
            p_notes: notas || null,
          })
    // Here the dialog stays open without an error message; volverAVer runs onEnviado again, so
    // that the form can be looked over against the present stock.
    if (esCambio(envio)) await volverAVer()
    if (esCambio(envio)) return
    // Must come before the return below. It is true only while the latest try got no answer; a
    // refusal that did arrive clears it, and the stock check applies again.
    setSinRespuesta(!envio.hecho && envio.sinRespuesta)
    if (!envio.hecho) return avisar.error(`Error al registrar movimiento: ${envio.mensaje}`)
    avisar.exito('Movimiento registrado')
    onCerrar()
  }

  // The forecast line appears only for a quantity above 0: from a stock of 5, a salida of 2
  // announces 3 and an ajuste of 2 announces 2. The unit can be chosen only where there is more
  // than one.
  return (
    <DialogoFormulario
      titulo="Nuevo Movimiento de Stock"
      accion="Registrar"
      onEnviar={registrarMovimientoStock}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Ingrediente">
        <SelectorBuscable
          placeholder="Selecciona un ingrediente"
          valor={ingredienteId ?? undefined}
          onCambio={(id) => cambiar({ ingredienteId: id })}
          opciones={ingredientes.map(({ id, name, current_stock, unit }) => ({
            valor: id,
            etiqueta: `${name} (${formatearCantidad(current_stock, unit)})`,
          }))}
        />
      </Campo>
      <div className="grid gap-4 sm:grid-cols-2">
        <Campo etiqueta="Tipo de Movimiento">
          <Selector
            valor={tipo}
            onCambio={(elegido) => cambiar({ tipo: elegido })}
            opciones={OPCIONES_MOVIMIENTO}
          />
        </Campo>
        <div className="flex items-start gap-2 *:first:flex-1">
          <CampoCantidad
            etiqueta={tipo === 'ajuste' ? 'Conteo físico (stock nuevo)' : 'Cantidad'}
            placeholder={ingrediente && unidades.length === 1 ? `En ${ingrediente.unit}` : '0'}
            valor={cantidad}
            onCambio={(escrita) => cambiar({ cantidad: escrita })}
          />
          {unidades.length > 1 && (
            <Campo etiqueta="Unidad" className="w-20">
              <Selector
                valor={unidades.find((una) => una.factor === factor)?.etiqueta}
                onCambio={(elegida) => cambiar({ unidad: elegida })}
                opciones={unidades.map(({ etiqueta }) => ({ valor: etiqueta, etiqueta }))}
              />
            </Campo>
          )}
        </div>
      </div>
      {aviso}
      {ingrediente && leerNumero(cantidad) > 0 && (
        <p className="text-sm text-muted-foreground tabular-nums">
          Hay {formatearCantidad(ingrediente.current_stock, ingrediente.unit)} y quedarán{' '}
          <strong className="text-foreground">
            {formatearCantidad(
              quedaria(tipo, ingrediente.current_stock, leerNumero(cantidad) * factor),
              ingrediente.unit,
            )}
          </strong>
        </p>
      )}
      <Campo etiqueta="Notas">
        <AreaTexto
          placeholder="Ej: Compra a proveedor X, factura #123"
          value={notas}
          onChange={(evento) => cambiar({ notas: evento.target.value })}
        />
      </Campo>
    </DialogoFormulario>
  )
}
