/*
 * Shows how one account gets from its last real count, through what came in and went out, to the
 * available balance, and below that the movements people wrote down. Without a count there is no
 * balance to explain, so it asks for one instead. Admins can also open the capture dialog through
 * `onCapturar` and delete movements. Deletions go through `useEscritura`, for one row or for both
 * sides of a transfer.
 */
import { Trash2 } from 'lucide-react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { borrarFila } from '@/core/backend/filas.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearCambio, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { diaYMes } from '@/finance/libros/fechasDeLibros.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { DesgloseSaldo } from '@/finance/saldos/DesgloseSaldo.tsx'
import type { MovimientoPorCapturar } from '@/finance/saldos/DialogoMovimiento.tsx'
import { nombresDeMovimiento } from '@/finance/saldos/movimientoDeSaldo.ts'
import type { Cuenta, MovimientoDeSaldo, SaldoDeCuenta } from '@/finance/saldos/SaldosCuentas.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/**
 * Shown under the balance only once there is a count.
 */
const notas: Readonly<Record<Cuenta, string>> = {
  banco:
    'Todos los gastos salen de esta cuenta; los pendientes de pago, hasta que se marcan pagados. Los pagos en línea se cuentan el día de la venta.',
  efectivo: 'Cuenta lo contado en cada corte de caja. Captura el conteo con la caja cerrada.',
}
/**
 * Pieces of a sentence: each is set after "Captura el saldo real de hoy" and must read on from
 * there.
 */
const comoContar: Readonly<Record<Cuenta, string>> = {
  banco: 'que marca la cuenta',
  efectivo: 'contando el efectivo con la caja cerrada',
}

interface DetalleCuentaProps {
  readonly cuenta: Cuenta
  /**
   * Its `conteo` decides between the breakdown and the request for a first count.
   */
  readonly saldo: SaldoDeCuenta
  /**
   * May hold movements of both accounts; only those of `cuenta` are passed on to the list.
   */
  readonly movimientos: readonly MovimientoDeSaldo[]
  /**
   * Receives the type and account the dialog starts with: a count, or else `retiro` for the bank
   * and `deposito` for cash.
   */
  readonly onCapturar: (movimiento: MovimientoPorCapturar) => void
}

/** How an account comes to its balance, and what people wrote down of it. */
export function DetalleCuenta({ cuenta, saldo, movimientos, onCapturar }: DetalleCuentaProps) {
  // Governs the capture buttons, the hint about expenses paid in cash and the delete buttons;
  // everybody else just reads.
  const esAdmin = useAuth().role === 'admin'
  const { conteo, entradas, salidas } = saldo
  return (
    // On a wide screen it opens below the balances and what stands beside them: they stay under the finger that folds it up.
    <Tarjeta className="grid gap-4 xl:col-span-full">
      {conteo ? (
        <>
          <Importes>
            <Importe
              nombre={`Saldo real al ${diaYMes(conteo.fecha)}`}
              monto={formatearMoneda(conteo.monto, 'libros')}
            />
          </Importes>
          <div className="grid gap-x-10 gap-y-4 sm:grid-cols-2">
            <DesgloseSaldo titulo="Entradas" montos={entradas} signo="+" />
            <DesgloseSaldo titulo="Salidas" montos={salidas} signo="−" />
          </div>
          <Importes>
            <Importe destacado nombre="Saldo disponible" monto={formatearMoneda(saldo.saldo, 'libros')} />
          </Importes>
          <p className="text-sm text-pretty text-muted-foreground">{notas[cuenta]}</p>
          {esAdmin && cuenta === 'banco' && (
            <p className="text-sm text-pretty text-muted-foreground">
              Un gasto que se pagó con efectivo de Caja baja las dos cuentas. Para corregirlo, registra su
              monto como “Depósito de efectivo a la cuenta” y marca “Ya salió de Caja con un retiro”.
            </p>
          )}
        </>
      ) : (
        <p className="text-sm text-pretty">
          Sin saldo inicial. Captura el saldo real de hoy {comoContar[cuenta]} y desde ahí se lleva solo.
        </p>
      )}
      {esAdmin && (
        <div className="flex flex-wrap gap-2">
          <Button
            variant={conteo ? 'outline' : 'default'}
            onClick={() => onCapturar({ tipo: 'conteo', cuenta })}
          >
            Capturar saldo real
          </Button>
          <Button
            variant="outline"
            onClick={() => onCapturar({ tipo: cuenta === 'banco' ? 'retiro' : 'deposito', cuenta })}
          >
            Registrar movimiento
          </Button>
        </div>
      )}
      <MovimientosCapturados
        movimientos={movimientos.filter((movimiento) => movimiento.cuenta === cuenta)}
        seBorran={esAdmin}
      />
    </Tarjeta>
  )
}

interface MovimientosCapturadosProps {
  readonly movimientos: readonly MovimientoDeSaldo[]
  /**
   * Without it the rows are the same but have no delete button.
   */
  readonly seBorran: boolean
}

/**
 * The captured movements of one account, in the order in which they arrive.
 */
function MovimientosCapturados({ movimientos, seBorran }: MovimientosCapturadosProps) {
  // One `ocupado` serves the whole list: while it is set, the delete button of every row is
  // disabled.
  const { ocupado, borrar } = useEscritura()
  // Has to stay below the hook, since React needs the same hooks on every render, also when the
  // list becomes empty.
  if (movimientos.length === 0) return null

  // A movement with a `grupo` is one side of a transfer, so the question names both accounts and
  // the whole group is deleted. One without is deleted alone by its `id`.
  const alBorrar = ({ id, grupo }: MovimientoDeSaldo) =>
    grupo
      ? borrar('¿Borrar este movimiento de las dos cuentas?', () => borrarTraspaso(grupo))
      : borrar('¿Borrar este movimiento?', () => borrarFila('saldos_movimientos', id))

  // The parts of a row's text are filtered before joining, so a missing note or a false `de_caja`
  // leaves no stray separator.
  return (
    <div className="grid gap-1">
      <h4 className="text-sm font-medium">Movimientos capturados</h4>
      <ul className="max-h-80 divide-y overflow-y-auto text-sm">
        {movimientos.map((movimiento) => (
          <li key={movimiento.id} className="flex min-h-11 items-center gap-3">
            <span className="min-w-0 grow py-2 text-pretty wrap-anywhere">
              {[
                diaYMes(movimiento.fecha),
                nombresDeMovimiento[movimiento.tipo],
                movimiento.concepto,
                movimiento.de_caja && 'ya retirado en Caja',
              ]
                .filter(Boolean)
                .join(' · ')}
            </span>
            <span className="font-medium whitespace-nowrap tabular-nums">{montoDe(movimiento)}</span>
            {seBorran && (
              <BotonIcono
                icono={Trash2}
                etiqueta="Borrar movimiento"
                disabled={ocupado}
                onClick={() => void alBorrar(movimiento)}
              />
            )}
          </li>
        ))}
      </ul>
    </div>
  )
}

/**
 * A count is a balance, so it is formatted as a plain amount; anything else is a change to the
 * balance and is formatted as one.
 */
function montoDe({ tipo, monto }: MovimientoDeSaldo): string {
  return tipo === 'conteo' ? formatearMoneda(monto, 'libros') : formatearCambio(monto, 'libros')
}

/** Both sides, or the money would have left one account and reached no other. */
async function borrarTraspaso(grupo: string) {
  // A single delete by `grupo` takes both rows together; two deletes by id could stop halfway. The
  // error is returned instead of thrown, for `borrar` to deal with, and the signal limits the
  // wait.
  const { error } = await clienteBackend
    .from('saldos_movimientos')
    .delete()
    .eq('grupo', grupo)
    .abortSignal(limiteDeEspera())
  return error
}
