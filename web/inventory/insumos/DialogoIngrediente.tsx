/*
 * Form that creates a base ingredient, or edits one when ingrediente is given. The fields live
 * together in forma, the amounts as typed text; on submit revisarIngrediente checks them, and
 * guardar reads the numbers and writes in order: the ingredient row, the branch's minimum and, for
 * a new ingredient, the initial stock. These are separate requests, so a later one can fail after
 * an earlier one went in. Sending again from the same open form reuses the id, and a submit closes
 * the form only when guardar returns true.
 */
import { useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'
import { formatearCantidad, formatearCostoUnidad, unidadesCaptura } from '@/core/cantidades/unidades.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { fijarStock } from '@/inventory/existencias/stock.ts'
import {
  type FormaIngrediente,
  formaDe,
  INGREDIENTE_NUEVO,
  leerFactor,
  revisarIngrediente,
} from '@/inventory/insumos/FormaIngrediente.ts'
import { type IngredienteSucursal, OPCIONES_UNIDAD } from '@/inventory/insumos/IngredienteSucursal.ts'
import type { Proveedor } from '@/inventory/proveedores/Proveedor.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { CampoCantidad } from '@/ui/CampoCantidad.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { leerCosto, leerNumero } from '@/ui/leerNumero.ts'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoIngredienteProps {
  /** Null makes a new one. */
  readonly ingrediente: IngredienteSucursal | null
  readonly proveedores: readonly Proveedor[]
  /**
   * Without a branch the form can be filled in, but the check on submit refuses it.
   */
  readonly branchId: string | null
  /**
   * Called after a failed save as well as a good one, so the caller must bear it more than once
   * for one form.
   */
  readonly onGuardado: () => void
  readonly onCerrar: () => void
}

export function DialogoIngrediente({
  ingrediente,
  proveedores,
  branchId,
  onGuardado,
  onCerrar,
}: DialogoIngredienteProps) {
  // Filled once, on mount. A later change of the ingrediente prop does not reach the fields, so
  // another ingredient needs a newly mounted form.
  const [forma, setForma] = useState(ingrediente ? formaDe(ingrediente) : INGREDIENTE_NUEVO)
  // Made once per mounted form, so a retry after a lost answer names the same row instead of
  // creating a second ingredient.
  const [id] = useState(() => ingrediente?.id ?? nuevoUuid())
  const enviar = useEnvioUnico(onGuardado)
  // Merges into the forma of the current render, so of two calls within one event the second would
  // undo the first.
  const cambiar = (cambios: Partial<FormaIngrediente>) => setForma({ ...forma, ...cambios })
  // The lists tell kilos and litres of what is typed here in grams and millilitres.
  const tieneGrande = unidadesCaptura(forma.unit).length > 1
  // Gives a help text from 1000 of a small unit upwards: 1500 g gets one, while 999 g gives false.
  const enGrande = (escrito: string) =>
    tieneGrande && leerNumero(escrito) >= 1000 && formatearCantidad(leerNumero(escrito), forma.unit)

  async function guardarIngredienteBase(): Promise<void> {
    const falta = revisarIngrediente(forma, branchId)
    // revisarIngrediente already refuses a missing branch with its own message; testing branchId
    // again narrows its type to string for guardar.
    if (falta || !branchId) return avisar.error(falta ?? '')
    const guardado = await guardar(branchId)
    // After a failure too: without an answer it may be there, and whoever closes the form would make it again.
    onGuardado()
    if (guardado) onCerrar()
  }

  // Tells whether the form may close. The ingredient row goes first, because the minimum and the
  // stock both refer to its id.
  async function guardar(sucursal: string): Promise<boolean> {
    // A cost of 0 and empty notes are stored as null. The minimum and the stock are left out here,
    // since they are kept per branch and written below.
    const fila = {
      name: forma.name,
      unit: forma.unit,
      cost_per_unit: leerCosto(forma.costo) || null,
      supplier_id: forma.supplier_id ?? null,
      notes: forma.notes || null,
      yield_factor: leerFactor(forma.factor),
    }
    // The type is set only on creation; an edit sends no type and so leaves it as it is.
    const error = ingrediente
      ? await cambiarFila('ingredients', ingrediente, fila)
      : await crearFila('ingredients', id, { ...fila, type: 'base' })
    if (error) {
      avisar.error(`Error al ${ingrediente ? 'actualizar' : 'crear'} ingrediente`, {
        descripcion: mensajeDeError(error),
      })
      return false
    }
    avisar.exito(ingrediente ? 'Ingrediente actualizado' : 'Ingrediente creado')

    const min_stock_alert = leerNumero(forma.minimo) || null
    // A new ingredient always gets its branch row, an edited one only when the minimum differs.
    // Both 0 and null count as no minimum: a 0 left over a stored null writes nothing, while 500
    // changed to 800 does. On a retry the conflict columns make the upsert hit the same row again.
    if (!ingrediente || min_stock_alert !== (ingrediente.min_stock_alert || null)) {
      const { error: alAvisar } = await clienteBackend
        .from('branch_stock')
        .upsert(
          { branch_id: sucursal, ingredient_id: id, min_stock_alert },
          { onConflict: 'branch_id,ingredient_id' },
        )
        .abortSignal(limiteDeEspera())
      // Only a message: this failure neither stops the initial stock below nor keeps the form
      // open.
      if (alAvisar) avisar.error('No se guardó la alerta mínima')
    }

    const inicial = leerNumero(forma.stock)
    // An edit never sends the stock, whose field is disabled then, and a new ingredient left at 0
    // has nothing to send.
    if (!ingrediente && inicial > 0) {
      const envio = await fijarStock(enviar, id, sucursal, inicial, 'Stock inicial')
      if (!envio.hecho) {
        avisar.error(`No se guardó el stock inicial: ${envio.mensaje}`)
        // The form stays open, because the stock counts only once when it is sent again from here. Written anew as a
        // purchase, it would add up.
        return false
      }
    }
    return true
  }

  return (
    <DialogoFormulario
      titulo={ingrediente ? 'Editar Ingrediente Base' : 'Nuevo Ingrediente Base'}
      descripcion="Los ingredientes base son insumos que compras directamente (ej: arroz crudo, sal, aceite)"
      accion="Guardar"
      onEnviar={guardarIngredienteBase}
      onCerrar={onCerrar}
      className="grid-cols-2 items-start"
    >
      <Campo etiqueta="Nombre *" className="col-span-2">
        <Entrada
          autoFocus={!ingrediente}
          value={forma.name}
          onChange={(evento) => cambiar({ name: evento.target.value })}
        />
      </Campo>
      <Campo etiqueta="Unidad">
        <Selector valor={forma.unit} onCambio={(unit) => cambiar({ unit })} opciones={OPCIONES_UNIDAD} />
      </Campo>
      <CampoCantidad
        etiqueta={`Costo/Unidad (por ${forma.unit})`}
        placeholder="0.00"
        ayuda={
          tieneGrande &&
          leerCosto(forma.costo) > 0 &&
          formatearCostoUnidad(leerCosto(forma.costo), forma.unit)
        }
        valor={forma.costo}
        onCambio={(costo) => cambiar({ costo })}
      />
      <CampoCantidad
        etiqueta={ingrediente ? 'Stock Actual (Bruto)' : 'Stock Inicial (Bruto)'}
        disabled={ingrediente !== null}
        ayuda={enGrande(forma.stock)}
        valor={forma.stock}
        onCambio={(stock) => cambiar({ stock })}
      />
      <CampoCantidad
        etiqueta="Mínimo Alerta"
        ayuda={enGrande(forma.minimo)}
        valor={forma.minimo}
        onCambio={(minimo) => cambiar({ minimo })}
      />
      {ingrediente && (
        <p className="col-span-2 -mt-2 text-sm text-muted-foreground">
          Para corregir el stock usa Movimiento → Ajuste de inventario (conteo físico).
        </p>
      )}
      <Rendimiento forma={forma} onCambio={(factor) => cambiar({ factor })} />
      <Campo etiqueta="Proveedor" className="col-span-2">
        <Selector
          valor={forma.supplier_id}
          onCambio={(supplier_id) => cambiar({ supplier_id })}
          opciones={proveedores.map((uno) => ({ valor: uno.id, etiqueta: uno.name }))}
          placeholder="Selecciona un proveedor"
        />
      </Campo>
      <Campo etiqueta="Notas" className="col-span-2">
        <AreaTexto
          value={forma.notes}
          onChange={(evento) => cambiar({ notes: evento.target.value })}
          className="min-h-18"
        />
      </Campo>
    </DialogoFormulario>
  )
}

interface RendimientoProps {
  readonly forma: FormaIngrediente
  /**
   * Hands up the text as typed, not the number read from it, so a half-written factor stays in the
   * field.
   */
  readonly onCambio: (factor: string) => void
}

/**
 * The field shows the typed text, but the estimate and the formula use what leerFactor makes of
 * it, between 0.01 and 1: a typed 5 counts as 1. With 1000 g in stock and a factor of 0.7 the net
 * stock is 700 g, and using 70 g takes 70 ÷ 0.7 = 100 g off the stock.
 */
function Rendimiento({ forma: { factor: escrito, stock, unit }, onCambio }: RendimientoProps) {
  const factor = leerFactor(escrito)
  return (
    <fieldset className="col-span-2 grid min-w-0 gap-3 rounded-xl border p-4">
      <legend className="sr-only">Factor de Rendimiento</legend>
      <div>
        <p aria-hidden className="flex flex-wrap items-center gap-2 font-medium">
          Factor de Rendimiento (Opcional)
          <Insignia tono="alerta">Merma</Insignia>
        </p>
        <p className="mt-1 text-sm text-pretty text-muted-foreground">
          Para ingredientes con merma (ej: aguacate con cáscara). Un factor de 0.70 significa que solo el 70%
          es utilizable.
        </p>
      </div>
      <div className="grid grid-cols-2 items-end gap-4">
        <CampoCantidad etiqueta="Factor (0.01 - 1.00)" valor={escrito} onCambio={onCambio} />
        <p className="text-sm">
          <span className="block text-muted-foreground">Stock Neto Estimado</span>
          <span className="flex h-11 items-center text-base font-semibold tabular-nums">
            {formatearCantidad((leerNumero(stock) || 0) * factor, unit)}
          </span>
        </p>
      </div>
      <p className="text-sm text-muted-foreground tabular-nums">
        <span className="font-medium text-foreground">Fórmula de descuento:</span> Cantidad a descontar =
        Cantidad usada ÷ {factor}
      </p>
    </fieldset>
  )
}
