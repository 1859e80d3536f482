/*
 * A form that saves either a real count or a movement of money as rows of `saldos_movimientos`.
 * What is typed stays in local state, and the rules of each type come from `movimientoDeSaldo`:
 * which accounts it touches, whether it takes out cash and which amounts are allowed. On saving,
 * `ladosDelMovimiento` turns the entry into one row per account touched, all inserted in one call.
 * The dialog closes only after a successful write.
 */
import { useState } from 'react'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { useFechaPorElegir } from '@/core/fechas/useFechaPorElegir.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import {
  esTraspaso,
  ladosDelMovimiento,
  movimientos,
  sacaEfectivo,
  sePuedeGuardar,
} from '@/finance/saldos/movimientoDeSaldo.ts'
import { CUENTAS, type Cuenta, nombresDeCuenta, type TipoMovimiento } from '@/finance/saldos/SaldosCuentas.ts'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { esImporte, leerImporte } from '@/ui/importe.ts'
import { Segmentos } from '@/ui/Segmentos.tsx'
import { Selector } from '@/ui/Selector.tsx'

/**
 * What the dialog opens with. The user can change the account, and the type too unless it is a
 * count.
 */
export interface MovimientoPorCapturar {
  readonly tipo: TipoMovimiento
  readonly cuenta: Cuenta
}

interface DialogoMovimientoProps {
  /**
   * Every row is saved under this branch.
   */
  readonly sucursal: string
  /**
   * Read only on the first render; a later change does not reset the fields.
   */
  readonly inicial: MovimientoPorCapturar
  readonly onCerrar: () => void
}

const cuentas = CUENTAS.map((valor) => ({ valor, etiqueta: nombresDeCuenta[valor] }))

/** Writes down a real count of an account, or money that moved without the system seeing it. */
export function DialogoMovimiento({ sucursal, inicial, onCerrar }: DialogoMovimientoProps) {
  const hoy = fechaHoyEnZona()
  const [tipo, setTipo] = useState(inicial.tipo)
  const [cuenta, setCuenta] = useState(inicial.cuenta)
  // The choice is offered only for `otro`, but its last value is handed on for other types as
  // well.
  const [sentido, setSentido] = useState<'sale' | 'entra'>('sale')
  const [fecha, setFecha] = useFechaPorElegir()
  const [escrito, setEscrito] = useState('')
  // Stays ticked when the type changes and the box disappears, which is why saving checks
  // `deEfectivo` again.
  const [retirado, setRetirado] = useState(false)
  const [nota, setNota] = useState('')
  const agregar = useAltaUnica()
  const { escribir } = useEscritura()

  // Rebuilt on each render, so the box about Caja and the saved rows follow the same type, account
  // and direction.
  const movimiento = { tipo, cuenta, sale: sentido === 'sale' }
  const deEfectivo = sacaEfectivo(movimiento)
  const esConteo = tipo === 'conteo'
  const monto = leerImporte(escrito)
  // Dates are `YYYY-MM-DD`, so comparing them as text compares days, and today itself is allowed.
  // The empty date needs its own check because '' sorts before any day and would pass as not in
  // the future.
  const completo =
    esImporte(escrito, { deLibros: true }) && sePuedeGuardar(tipo, monto) && fecha !== '' && fecha <= hoy

  async function registrarMovimientoSaldo(): Promise<void> {
    // The same condition that disables the button is checked again here, before anything is built.
    if (!completo) return
    const lados = ladosDelMovimiento({ ...movimiento, monto })
    // Two rows of one transfer share this id, by which `DetalleCuenta` later deletes them
    // together. A single row has null and is deleted by its own id.
    const grupo = lados.length > 1 ? nuevoUuid() : null
    // A note of nothing but spaces is saved as null.
    const comun = { branch_id: sucursal, tipo, fecha, concepto: nota.trim() || null }
    // In a transfer only the cash side can carry `de_caja`; the bank row gets false even with the
    // box ticked.
    const filas = lados.map((lado) => ({
      ...{ ...comun, ...lado, grupo },
      de_caja: deEfectivo && retirado && lado.cuenta === 'efectivo',
    }))
    // Leaves out `grupo`, which is new on every call: a second attempt at the same entry has the
    // same `forma`, though its rows have another id.
    const forma = { comun, lados, retirado }
    // If the write does not succeed, the dialog stays open with everything typed still in it.
    if (await escribir(() => agregar('saldos_movimientos', forma, filas), 'Movimiento registrado')) onCerrar()
  }

  return (
    <DialogoFormulario
      titulo={esConteo ? 'Capturar saldo real' : 'Registrar movimiento'}
      accion="Guardar"
      disabled={!completo}
      onEnviar={registrarMovimientoSaldo}
      onCerrar={onCerrar}
    >
      {!esConteo && (
        <Campo etiqueta="Movimiento">
          <Selector valor={tipo} onCambio={setTipo} opciones={movimientos} />
        </Campo>
      )}
      {tipo === 'socio' && (
        <p className="-mt-2 text-sm text-pretty text-muted-foreground">
          Si ya anotaste este pago en Inversión, “Repartos a socios”, no lo repitas: restaría dos veces.
        </p>
      )}
      {tipo === 'otro' && (
        <p className="-mt-2 text-sm text-pretty text-muted-foreground">
          Aquí va lo que no es gasto de la sucursal: lo que compra bodega, los costos centrales y lo que ya
          apartaste en un reparto.
        </p>
      )}
      {!esTraspaso(tipo) && (
        <Campo etiqueta="Cuenta">
          <Selector valor={cuenta} onCambio={setCuenta} opciones={cuentas} />
        </Campo>
      )}
      {tipo === 'otro' && (
        <Segmentos
          aria-label="Sentido"
          valor={sentido}
          onCambio={setSentido}
          opciones={[
            { valor: 'sale', etiqueta: 'Sale dinero' },
            { valor: 'entra', etiqueta: 'Entra dinero' },
          ]}
        />
      )}
      <Campo etiqueta="Fecha">
        <EntradaFecha max={hoy} valor={fecha} onCambio={setFecha} />
      </Campo>
      <Campo etiqueta={esConteo ? 'Saldo real' : 'Monto'}>
        <EntradaDinero autoFocus valor={escrito} onCambio={setEscrito} />
      </Campo>
      {deEfectivo && (
        <Casilla valor={retirado} onCambio={setRetirado} className="-my-2">
          Ya salió de Caja con un retiro
        </Casilla>
      )}
      <Campo etiqueta="Nota (opcional)">
        <Entrada value={nota} onChange={({ target }) => setNota(target.value)} />
      </Campo>
      {esConteo && (
        <p className="text-sm text-pretty text-muted-foreground">
          Si es de hoy, cuenta desde este momento; si es de otro día, al cierre de ese día. Todo lo anterior
          queda fuera.
        </p>
      )}
    </DialogoFormulario>
  )
}
