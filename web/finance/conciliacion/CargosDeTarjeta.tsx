/*
 * Lists the card's charges under a filter and lets a person settle those without an expense: link
 * the suggested one, create a new one, or mark the charge as no expense. The state shown is worked
 * out by estadoCargo from the props, so a row changes when new cargos arrive, not when a button is
 * pressed. Writes go through one useEscritura, whose ocupado disables the row buttons together.
 * FilaCargo draws the charge and receives the buttons as children.
 */
import { Undo2 } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import {
  type Cargo,
  type EstadoDeCargo,
  estadoCargo,
  marcarCargo,
  montoNeto,
  registrarGastoDeCargo,
} from '@/finance/conciliacion/ConciliacionDeTarjeta.ts'
import { momentoDeCobro } from '@/finance/conciliacion/fechasDeCobros.ts'
import { esOtroGasto } from '@/finance/gastos/esOtroGasto.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Fichas } from '@/ui/Fichas.tsx'
import { Insignia, type TonoInsignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { usePorTramos } from '@/ui/usePorTramos.tsx'

/**
 * The Record over EstadoDeCargo makes the type check demand an entry here when a state is added,
 * so the lookup in FilaCargo has one for every state.
 */
const insignias: Readonly<Record<EstadoDeCargo, { readonly tono: TonoInsignia; readonly texto: string }>> = {
  ignorado: { tono: 'neutro', texto: 'No es gasto' },
  cuadra: { tono: 'exito', texto: 'Cuadra' },
  sin_gasto: { tono: 'peligro', texto: 'Cargo sin gasto' },
}

/** The card's charges, those first that nobody has explained yet. */
export function CargosDeTarjeta({ cargos }: { readonly cargos: readonly Cargo[] }) {
  const { currentBranchId } = useBranch()
  const { ocupado, escribir } = useEscritura()
  const [filtro, setFiltro] = useState<'sin_gasto' | 'cuadra' | 'todos'>('sin_gasto')
  // Counts over cargos and not over lista, so the numbers stay put when the filter changes.
  // Ignored charges have no option of their own: 5 sin_gasto, 3 cuadra and 2 ignorado read as 5, 3
  // and 10.
  const cuantos = (estado: EstadoDeCargo) => cargos.filter((cargo) => estadoCargo(cargo) === estado).length
  const lista = cargos.filter((cargo) => filtro === 'todos' || estadoCargo(cargo) === filtro)
  // The filter comes before the split into portions, so visibles holds charges of the chosen
  // state.
  const { visibles, verMas } = usePorTramos(lista)

  async function registrar(cargo: Cargo): Promise<void> {
    // The new expense is inserted with a branch_id, so without a chosen branch nothing is looked
    // up or written.
    if (!currentBranchId) return avisar.error('Elige una sucursal')
    // Day and amount are worked out just as registrarGastoDeCargo does for its insert, so the
    // lookup is about the expense that would be written: a charge of 500 with 120 refunded is
    // looked up as 380.
    const gasto = { sucursal: null, fecha: fechaEnZona(cargo.fecha), monto: montoNeto(cargo) }
    // A falsy answer from esOtroGasto stops the chain before the insert, and escribir then
    // receives that value in place of the error or null that registrarGastoDeCargo resolves to.
    await escribir(
      // The card may have paid a fixed cost of any branch, or for the warehouse, which no expense explains.
      async () => (await esOtroGasto(gasto, 'cargo')) && registrarGastoDeCargo(cargo, currentBranchId),
      'Gasto registrado: complétalo en la lista de gastos',
    )
  }

  // Undo sends expense_id null and ignorado false together, so one button asks for the way back to
  // sin_gasto from either settled state. The empty message tests lista, not visibles, and its
  // wording depends on the filter.
  return (
    <Seccion
      titulo="Cargos de la tarjeta"
      accion={
        <Fichas
          etiqueta="Cargos"
          valor={filtro}
          onCambio={setFiltro}
          opciones={[
            { valor: 'sin_gasto', etiqueta: 'Por aclarar', cuantos: cuantos('sin_gasto') },
            { valor: 'cuadra', etiqueta: 'Cuadran', cuantos: cuantos('cuadra') },
            { valor: 'todos', etiqueta: 'Todos', cuantos: cargos.length },
          ]}
        />
      }
    >
      {lista.length === 0 ? (
        <p className="text-sm text-muted-foreground">
          {filtro === 'sin_gasto' ? 'Todo aclarado en este periodo.' : 'Sin cargos en este periodo.'}
        </p>
      ) : (
        <ul className="divide-y text-sm">
          {visibles.map((cargo) => (
            <FilaCargo key={cargo.id} cargo={cargo}>
              {estadoCargo(cargo) === 'sin_gasto' ? (
                <>
                  {cargo.sugerido_id && (
                    <Button
                      disabled={ocupado}
                      onClick={() =>
                        void escribir(
                          () => marcarCargo(cargo, { expense_id: cargo.sugerido_id }),
                          'Cargo ligado al gasto',
                        )
                      }
                      className="max-sm:w-full"
                    >
                      Es ese gasto
                    </Button>
                  )}
                  <Button
                    variant="outline"
                    disabled={ocupado}
                    onClick={() => void registrar(cargo)}
                    className="max-sm:grow"
                  >
                    Registrar gasto
                  </Button>
                  <Button
                    variant="ghost"
                    disabled={ocupado}
                    onClick={() =>
                      void escribir(() => marcarCargo(cargo, { ignorado: true }), 'Marcado como no gasto')
                    }
                  >
                    No es gasto
                  </Button>
                </>
              ) : (
                <BotonIcono
                  icono={Undo2}
                  etiqueta="Deshacer"
                  disabled={ocupado}
                  onClick={() =>
                    void escribir(
                      () => marcarCargo(cargo, { expense_id: null, ignorado: false }),
                      'Cargo sin ligar',
                    )
                  }
                />
              )}
            </FilaCargo>
          ))}
        </ul>
      )}
      {verMas}
    </Seccion>
  )
}

/**
 * Number(null) is 0, so a charge without a refund skips the refund text. With monto 500 and
 * reembolsado 120 the large figure is 380, and the line under the name gives both parts.
 */
function FilaCargo({ cargo, children }: { readonly cargo: Cargo; readonly children: ReactNode }) {
  const { tono, texto } = insignias[estadoCargo(cargo)]
  return (
    <li className="grid grid-cols-[minmax(0,1fr)_auto] items-center gap-x-4 gap-y-2 py-3 first:pt-0 last:pb-0 @3xl:grid-cols-[minmax(0,1fr)_auto_25rem]">
      <div>
        <p className="flex flex-wrap items-center gap-x-2.5 gap-y-1 font-medium wrap-anywhere">
          {cargo.comercio || 'Sin nombre de comercio'}
          <Insignia tono={tono}>{texto}</Insignia>
        </p>
        <p className="text-muted-foreground">
          {momentoDeCobro(cargo.fecha)}
          {Number(cargo.reembolsado) > 0 &&
            ` · se cobraron ${formatearMoneda(cargo.monto)} y devolvieron ${formatearMoneda(cargo.reembolsado)}`}
          {cargo.expense_id && ` · ${cargo.gasto} (${formatearMoneda(cargo.gasto_monto)})`}
        </p>
        {cargo.sugerido_id && (
          <p className="text-pretty">
            ¿Es {cargo.sugerido} ({formatearMoneda(cargo.sugerido_monto)})? Monto parecido, confírmalo.
          </p>
        )}
      </div>
      <span className="text-base font-semibold whitespace-nowrap tabular-nums">
        {formatearMoneda(montoNeto(cargo))}
      </span>
      <div className="flex flex-wrap justify-end gap-2 @max-3xl:col-span-2">{children}</div>
    </li>
  )
}
