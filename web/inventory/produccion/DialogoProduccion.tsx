/*
 * Lets the user choose a number of batches, previews what they yield and consume, and records the
 * production through produce_compound. On each render the recipe, the batches and the stock of the
 * branch go through planearProduccion, and that one plan feeds the preview, the state of the
 * button and the amounts that are sent. The stock comes from leerExistencias by way of useLectura,
 * and sending goes through useEnvioUnico. A refusal reads the stock again, a lost answer keeps the
 * earlier reading, and a success closes the dialog.
 */
import { CircleCheck, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { formatearCantidad, formatearMedida } from '@/core/cantidades/unidades.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { EntradaAcotada } from '@/inventory/cantidades/EntradaAcotada.tsx'
import type { RecetaCompuesta } from '@/inventory/preparados/RecetaCompuesta.ts'
import { type Consumo, lotesDe, planearProduccion } from '@/inventory/produccion/Produccion.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface DialogoProduccionProps {
  readonly recipe: RecetaCompuesta
  /**
   * With null no stock is read and the button stays enabled, so that pressing it can tell the user
   * to choose a branch.
   */
  readonly branchId: string | null
  readonly onProductionComplete: () => void
  readonly onCerrar: () => void
}

/** Makes batches of a recipe out of what the branch has. */
export function DialogoProduccion({
  recipe,
  branchId,
  onProductionComplete,
  onCerrar,
}: DialogoProduccionProps) {
  // A whole number of at least 1, as typed text passes through lotesDe: a text read as 2.7 gives
  // 2, and one read as 0 or as no number gives 1.
  const [lotes, setLotes] = useState(1)
  const enviar = useEnvioUnico(onProductionComplete)
  const ids = recipe.ingredients.map(({ ingredient }) => ingredient.id)
  // The key names the recipe and the branch, the two things the reading depends on, so a reading
  // for one branch is not taken for that of another.
  const { datos: existencias, cargar } = useLectura({
    clave: ['produccion', recipe.id, branchId],
    leer: () => leerExistencias(branchId ?? '', ids),
    alFallar: 'No se pudo leer el stock',
    activa: branchId !== null,
  })
  // Until the stock has arrived the empty map makes every ingredient count as 0. The amounts made
  // and needed are right by then, but plan.alcanza is not to be trusted, which is why the button
  // and the alert below also check existencias.
  const plan = planearProduccion(recipe, lotes, existencias ?? new Map())
  // The linked ingredient wins over the name and unit written in the recipe, which serve when
  // there is no linked one.
  const nombre = recipe.result_ingredient?.name ?? recipe.result_name
  const unidad = recipe.result_ingredient?.unit ?? recipe.result_unit
  const hecho = `${formatearMedida(plan.hecho, unidad)} de ${nombre}`

  async function producir(): Promise<void> {
    if (!branchId) return avisar.error('Selecciona una sucursal antes de producir')
    // What is sent is necesario, the amount that leaves the stock, and not usado. With 80 g per
    // batch, 2 batches and a yield_factor of 0.8, usado is 160 and necesario is 160 / 0.8 = 200,
    // so 200 is taken.
    const envio = await enviar('produce_compound', {
      p_branch_id: branchId,
      p_result_ingredient_id: recipe.result_ingredient_id ?? '',
      p_result_qty: plan.hecho,
      p_consumptions: plan.consumos.map(({ ingrediente, necesario }) => ({
        ingredient_id: ingrediente.id,
        qty: necesario,
      })),
      p_notes: `Producción de ${hecho} (${lotes} ${lotes > 1 ? 'lotes' : 'lote'})`,
    })
    if (!envio.hecho) {
      // After a lost answer the stock may have been taken already. It is not read again here: what is left would bar
      // the same try from being sent again.
      if (!envio.sinRespuesta) void cargar()
      // Returning here leaves the dialog open with the chosen batches, so the user can press the
      // button again.
      return avisar.error('Error al registrar la producción', { descripcion: envio.mensaje })
    }
    // The text belongs to the render in which the button was pressed, as do the amounts sent, so
    // the notice and the request agree.
    avisar.exito(`Producción completada: ${hecho}`)
    onCerrar()
  }

  // For a chosen branch the button needs both a finished reading and a plan that is covered. The
  // preview follows the same order: a skeleton while there is no reading, then the lines, and the
  // alert when one of them falls short.
  return (
    <DialogoFormulario
      titulo={`Producir: ${nombre}`}
      descripcion="Ingresa la cantidad de lotes a producir. Se descontarán los ingredientes base del inventario."
      accion="Producir"
      haciendo="Procesando..."
      disabled={branchId !== null && !(existencias && plan.alcanza)}
      onEnviar={producir}
      onCerrar={onCerrar}
      className="gap-5 text-sm"
    >
      <div className="grid gap-1 rounded-xl bg-muted px-4 py-3">
        <p className="font-medium">Receta para 1 lote ({formatearMedida(recipe.yield_quantity, unidad)}):</p>
        <ul>
          {recipe.ingredients.map(({ id, quantity, ingredient }) => (
            <li key={id}>
              • {formatearMedida(quantity, ingredient.unit)} de {ingredient.name}
            </li>
          ))}
        </ul>
      </div>
      <Campo etiqueta="Cantidad de lotes a producir">
        <EntradaAcotada autoFocus valor={lotes} leer={lotesDe} onCambio={setLotes} inputMode="numeric" />
      </Campo>
      <p>
        <span aria-hidden>📦</span> Se producirá: <span className="font-semibold">{hecho}</span>
      </p>
      <div className="grid gap-2">
        <p>
          <span aria-hidden>📉</span> Se consumirá:
        </p>
        {branchId && !existencias ? (
          <Esqueleto className="h-20" />
        ) : (
          <ul className="grid gap-1.5">
            {plan.consumos.map((consumo, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: an ingredient may stand in a recipe twice, and its lines never move
              <RenglonConsumo key={i} {...consumo} />
            ))}
          </ul>
        )}
        {existencias && !plan.alcanza && (
          <p role="alert" className="flex gap-2 font-medium text-destructive">
            <TriangleAlert className="size-5 shrink-0" aria-hidden />
            No hay suficiente stock de uno o más ingredientes
          </p>
        )}
      </div>
    </DialogoFormulario>
  )
}

/**
 * Shows one line of the plan. A prepared ingredient with 30 in stock and 100 needed has sePrepara
 * and alcanza both true, so it gets the check mark and the remark that the rest is prepared; any
 * other ingredient with those numbers is marked as short. The real amount appears when
 * yield_factor is below 1, where it differs from what is used.
 */
function RenglonConsumo({ ingrediente, usado, necesario, stock, sePrepara, alcanza }: Consumo) {
  const Marca = alcanza ? CircleCheck : TriangleAlert
  return (
    <li
      className={unirClases(
        'flex flex-wrap items-center justify-between gap-x-4 gap-y-1 rounded-lg border px-3 py-2 tabular-nums',
        !alcanza && 'border-destructive bg-destructive/8',
      )}
    >
      <span>
        {formatearMedida(usado, ingrediente.unit)} de {ingrediente.name}
        {ingrediente.yield_factor < 1 && (
          <span className="text-muted-foreground">
            {' '}
            (real: {formatearCantidad(necesario, ingrediente.unit)})
          </span>
        )}
      </span>
      <span className={unirClases('flex items-center gap-1.5', !alcanza && 'font-medium text-destructive')}>
        Stock: {formatearCantidad(stock, ingrediente.unit)}
        {sePrepara && ' · el resto se prepara'}
        <Marca aria-label={alcanza ? 'Alcanza' : 'No alcanza'} className="size-4 shrink-0" />
      </span>
    </li>
  )
}

/**
 * A failed query rejects because of throwOnError, which leaves the failure to useLectura and its
 * message.
 */
async function leerExistencias(branchId: string, ids: readonly string[]): Promise<Map<string, number>> {
  const { data } = await clienteBackend
    .from('branch_stock')
    .select('ingredient_id, current_stock')
    .eq('branch_id', branchId)
    .in('ingredient_id', ids)
    .abortSignal(limiteDeEspera())
    .throwOnError()
  // An ingredient without a row in branch_stock gets no entry here, and planearProduccion takes a
  // missing entry as 0.
  return new Map(data.map(({ ingredient_id, current_stock }) => [ingredient_id, current_stock]))
}
