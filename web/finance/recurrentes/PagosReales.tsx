import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { borrarFila } from '@/core/backend/filas.ts'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { ultimosMeses } from '@/core/fechas/meses.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { esOtroGasto } from '@/finance/gastos/esOtroGasto.ts'
import { confirmarFechaAntigua } from '@/finance/libros/confirmarFechaAntigua.ts'
import { fechaCorta } from '@/finance/libros/fechasDeLibros.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { useLibro } from '@/finance/libros/useLibro.ts'
import { AltaDePago, type Pagable, type PagoPorCapturar } from '@/finance/recurrentes/AltaDePago.tsx'
import { leerPagosFijos, leerPagosNomina } from '@/finance/recurrentes/leerPagos.ts'
import { leerGastosFijos, leerNominas } from '@/finance/recurrentes/leerRecurrentes.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { usePorTramos } from '@/ui/usePorTramos.tsx'

interface PagosRealesProps {
  readonly variante: 'nomina' | 'fijos'
}

/** What was really paid of the list above it. Only this lowers the profit. */
export default function PagosReales({ variante }: PagosRealesProps) {
  return variante === 'nomina' ? <PagosDeNomina /> : <PagosDeGastosFijos />
}

/** The current month and the two before it. */
const desdeCuando = () => `${ultimosMeses(3, fechaDeTexto(fechaHoyEnZona()))[2]}-01`
/** Before any payment. */
const DESDE_SIEMPRE = '1900-01-01'

function PagosDeNomina() {
  const { currentBranchId: branch_id } = useBranch()
  const { datos: nominas } = useLibro({ clave: ['nominas'], leer: leerNominas })
  const agregar = useAltaUnica()
  return (
    <Pagos
      tabla="pagos_nomina"
      leer={leerPagosNomina}
      titulo="Pagos reales de nómina"
      ayuda="Mientras falta un pago, la ganancia estimada descuenta lo que dice la lista de arriba. Si pagas en quincenas, captura cada una."
      eleccion="Colaborador…"
      hecho="Pago de nómina registrado"
      pagables={nominas?.map(({ id, nombre, salary }) => ({ id, nombre, monto: salary }))}
      onPagar={({ de: payroll_id, nombre: empleado, fecha, monto }) => {
        const pago = { branch_id: branch_id ?? '', payroll_id, empleado, fecha, monto }
        return agregar('pagos_nomina', pago, pago)
      }}
    />
  )
}

function PagosDeGastosFijos() {
  const { currentBranchId: branch_id } = useBranch()
  const { datos: fijos } = useLibro({ clave: ['fijos'], leer: leerGastosFijos })
  const agregar = useAltaUnica()
  return (
    <Pagos
      tabla="pagos_fijos"
      leer={leerPagosFijos}
      titulo="Pagos reales de gastos fijos"
      ayuda="Mientras falta un pago, la ganancia estimada descuenta lo que dice la lista de arriba. Si pagas en varias partes, captura todas."
      eleccion="Gasto fijo…"
      hecho="Pago registrado"
      pagables={fijos?.map(({ id, name, amount }) => ({ id, nombre: name, monto: amount }))}
      onPagar={async ({ de: fixed_expense_id, nombre: concepto, fecha, monto }) => {
        const pago = { branch_id: branch_id ?? '', fixed_expense_id, concepto, fecha, monto }
        // Not asked of wages: one repair for what waiters earn would hold up each of the month's payments.
        const esOtro = await esOtroGasto({ sucursal: branch_id, fecha, monto }, 'pago')
        return esOtro && agregar('pagos_fijos', pago, pago)
      }}
    />
  )
}

interface PagosProps {
  readonly tabla: 'pagos_nomina' | 'pagos_fijos'
  readonly leer: typeof leerPagosFijos
  readonly titulo: string
  readonly ayuda: string
  readonly eleccion: string
  /** What people read once a payment was added. */
  readonly hecho: string
  /** Undefined until they have been read. */
  readonly pagables: readonly Pagable[] | undefined
  readonly onPagar: (pago: PagoPorCapturar) => Promise<Error | null | false>
}

function Pagos({ tabla, leer, titulo, ayuda, eleccion, hecho, pagables, onPagar }: PagosProps) {
  const esAdmin = useAuth().role === 'admin'
  // A line that was a mistake goes only once its payments have gone, however old they are.
  const [todos, setTodos] = useState(false)
  const desde = todos ? DESDE_SIEMPRE : desdeCuando()
  const { datos: pagos, falla } = useLibro({
    clave: [tabla, desde],
    leer: (sucursal) => leer(sucursal, desde),
  })
  const { ocupado, escribir, borrar } = useEscritura()
  const { visibles, verMas } = usePorTramos(pagos ?? [])

  return (
    <Seccion titulo={titulo} descripcion={ayuda}>
      <AvisoDeLectura falla={falla} />
      {pagos?.length === 0 ? (
        <p className="text-sm text-muted-foreground">
          Sin pagos registrados{!todos && ' en los últimos 3 meses'}.
        </p>
      ) : (
        <ul className="max-h-96 divide-y overflow-y-auto text-sm">
          {visibles.map(({ id, fecha, concepto, monto }) => (
            <li key={id} className="flex min-h-11 items-center gap-3">
              <span className="min-w-0 grow py-2 wrap-anywhere">
                {fechaCorta(fecha)} · {concepto}
              </span>
              <span className="font-semibold tabular-nums">{formatearMoneda(monto, 'libros')}</span>
              {esAdmin && (
                <BotonIcono
                  icono={Trash2}
                  etiqueta="Borrar pago"
                  disabled={ocupado}
                  onClick={() => void borrar('¿Borrar este registro?', () => borrarFila(tabla, id))}
                />
              )}
            </li>
          ))}
        </ul>
      )}
      {verMas}
      {esAdmin && !todos && (
        <Button variant="outline" onClick={() => setTodos(true)} className="justify-self-center">
          Ver los de hace más de 3 meses
        </Button>
      )}
      {esAdmin && (
        // The lists above it would push it away from under a finger.
        <div hidden={!pagos || !pagables}>
          <AltaDePago
            eleccion={eleccion}
            pagables={pagables ?? []}
            ocupado={ocupado}
            onAgregar={(pago) =>
              escribir(async () => (await confirmarFechaAntigua(pago.fecha, desde)) && onPagar(pago), hecho)
            }
          />
        </div>
      )}
    </Seccion>
  )
}
