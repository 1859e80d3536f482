/*
 * Closes a cash session from what the cashier counted and declared. Four queries feed the dialog:
 * sales, accounts still open, registered consumption and courtesies; the last three are read again
 * every ten seconds. The typed count belongs to the parent and comes back through onConteo, while
 * the declaration and the confirmation of an empty drawer live here. Pressing the button goes
 * through queFalta, then perhaps a question about the amount, then cerrarCaja, whose answer
 * decides the notice and whether the dialog ends. Without the right to see cash figures, the
 * cashier counts blind and learns the totals after closing.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'
import { claveDeCuenta } from '@/core/pedidos/claveDeCuenta.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { RequiereInternet } from '@/pos/caja/RequiereInternet.tsx'
import { type Cierre, cerrarCaja } from '@/pos/sesion/cerrarCaja.ts'
import { decirCuentas, leerCuentasPorCerrar, NADA_POR_CERRAR } from '@/pos/sesion/cuentasPorCerrar.ts'
import { horaDeApertura } from '@/pos/sesion/InsigniaCaja.tsx'
import { porSumar, resumenVentasSesion } from '@/pos/sesion/resumenVentasSesion.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'
import { useSeguroDelMonto } from '@/pos/sesion/useSeguroDelMonto.ts'
import { veEfectivo } from '@/pos/sesion/veEfectivo.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { esImporte, leerImporte } from '@/ui/importe.ts'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * Both errors of a closing carry this key, so that a new attempt can withdraw the notice of the
 * one before.
 */
const SOBRE_EL_CIERRE = 'cierre de caja'

/** What the cashier typed; it outlives the dialog until a session has been closed with it. */
export interface ConteoCaja {
  /**
   * Kept as typed, so it may be empty or no amount at all; esImporte has to accept it before
   * leerImporte turns it into a number.
   */
  readonly contado: string
  readonly notas: string
}

interface CierreCajaProps {
  readonly sesion: SesionCaja
  readonly conteo: ConteoCaja
  /**
   * Receives the whole count each time, so a change to one field has to carry the other along.
   */
  readonly onConteo: (conteo: ConteoCaja) => void
  readonly sinInternet: boolean
  /** Why the session cannot be closed yet. */
  readonly bloqueo: string | null
  /**
   * Called only once cerrarCaja has answered 'cerrada'; leaving without closing the session goes
   * through onCerrar.
   */
  readonly onCerrada: () => void
  readonly onCerrar: () => void
}

/** Ends a shift: the cashier counts, and only the administration sees beforehand what the count should be. */
export function CierreCaja({
  sesion,
  conteo,
  onConteo,
  sinInternet,
  bloqueo,
  onCerrada,
  onCerrar,
}: CierreCajaProps) {
  const { role } = useAuth()
  const { currentBranchId } = useBranch()
  const consultas = useQueryClient()
  // The session's own branch comes first, as the cashier may have another one selected by now. It
  // can still be null when neither is known.
  const branchId = sesion.branch_id ?? currentBranchId
  // Sales, open accounts and courtesies are read only when both hold; consumption asks for nothing
  // but the internet.
  const enLinea = !sinInternet && !sesion.local
  // Nothing is kept once the dialog is gone, so opening it again starts with figures marked as
  // missing instead of those from last time.
  const deEstaApertura = { gcTime: 0, staleTime: 0 }
  // While the cashier counts, others charge the last accounts and write down what they ate.
  const alDia = { ...deEstaApertura, refetchInterval: 10_000 }
  const { data: ventas } = useQuery({
    queryKey: ['cierre-ventas', sesion.id],
    enabled: enLinea,
    // The error is thrown on after logging, so ventas stays undefined on a first failure and its
    // figures show as '…', not as zero.
    queryFn: () => resumenVentasSesion(porSumar(sesion, branchId)).catch(anotar('sales summary')),
    ...deEstaApertura,
  })
  // Until the accounts have been read, the default counts as nothing pending and the dialog holds
  // nobody back. The answer 'cuentasAbiertas' of cerrarCaja covers that case.
  const { data: pendientes = NADA_POR_CERRAR } = useQuery({
    queryKey: ['cierre-cuentas', branchId],
    enabled: enLinea,
    queryFn: () => leerCuentasPorCerrar(branchId, sesion.user_id).catch(anotar('pending accounts')),
    ...alDia,
  })
  const { data: consumos } = useQuery({
    queryKey: ['cierre-consumos', sesion.id],
    enabled: !sinInternet,
    // Counts by branch and business day, not by session, so what was registered outside this shift
    // on the same day is included.
    queryFn: () => contarConsumos(branchId, jornadaActual(sesion.opened_at)),
    ...alDia,
  })
  // A missing answer counts as no courtesy, so the consumption alone can still be declared.
  const { data: cortesias = 0 } = useQuery({
    queryKey: ['cierre-cortesias', sesion.id],
    enabled: enLinea,
    queryFn: () => contarCortesias(sesion.id).catch(anotar('courtesies')),
    ...alDia,
  })
  // Undefined means that consumption has not been read, which is not the same as 0. Consumption 0
  // with 2 courtesies gives 2, which opens 'registrado' and shuts 'ninguno'; at 0 it is the other
  // way round.
  const registrados = consumos === undefined ? undefined : consumos + cortesias
  // Holds the button last pressed; the rest of the dialog goes by declarado, which is derived from
  // it. With 'ninguno' pressed at 0 records, a first record turns declarado to null, and the
  // cashier has to declare again.
  const [elegido, setDeclarado] = useState<'registrado' | 'ninguno' | null>(null)
  // Somebody may register a meal while the cashier counts. They would sign that nobody ate.
  const declarado = elegido === 'ninguno' && registrados ? null : elegido
  // Set when cerrarCaja answers that cash was sold but none was counted. It shows the warning, and
  // the next press sends it along as the confirmation.
  const [sinEfectivo, setSinEfectivo] = useState(false)
  const [cerrando, setCerrando] = useState(false)
  const esSeguro = useSeguroDelMonto()

  const conCifras = veEfectivo(role)
  const hayPendientes = pendientes.mesas + pendientes.paraLlevar > 0
  // Lack of internet hides any other reason. Null is what lets the button be pressed; open
  // accounts are not part of it, so that pressing can say what is missing.
  const motivo = sinInternet ? 'Necesita internet' : bloqueo

  async function cerrar(): Promise<void> {
    if (cerrando || motivo) return
    // Has to come before leerImporte, because it turns away a count that is no amount.
    const falta = queFalta(pendientes, conteo.contado, declarado)
    if (falta) {
      avisar.error(falta)
      return
    }
    const contado = leerImporte(conteo.contado)
    // Nothing counted is asked about below, with what was sold; whoever sees the figures reads the difference beside his count.
    if (contado > 0 && !conCifras && !(await esSeguro('conteo', contado))) return
    avisar.retirar(SOBRE_EL_CIERRE)
    // From here until the answer, neither Cancelar nor the dialog's own way of closing works, so
    // the cashier cannot leave with the result still unknown.
    setCerrando(true)
    const cierre = await cerrarCaja({
      sesion,
      branchId,
      contado,
      notas: conteo.notas,
      huboConsumo: declarado === 'registrado',
      sinEfectivoConfirmado: sinEfectivo,
    })
    setCerrando(false)
    if (cierre.tipo === 'sinEfectivo') setSinEfectivo(true)
    if (cierre.tipo === 'cuentasAbiertas') {
      // The server knows of accounts that the last reading may not show. This reads them at once
      // instead of at the next interval; the key has to match that of the query above.
      void consultas.invalidateQueries({ queryKey: ['cierre-cuentas', branchId] })
    }
    avisarCierre(cierre, conCifras)
    // Any other answer leaves the dialog open with count, notes and declaration, ready for another
    // attempt.
    if (cierre.tipo === 'cerrada') onCerrada()
  }

  return (
    <Dialogo
      abierto
      onCambio={() => !cerrando && onCerrar()}
      escrito={false}
      titulo="Cierre de Caja"
      descripcion="Realiza el arqueo de caja para cerrar tu turno"
      pie={
        <>
          {(motivo || hayPendientes) && (
            <p className="flex-1 text-sm text-pretty text-warning max-sm:order-1 sm:self-center">
              {sinInternet
                ? 'Cerrar la caja (corte a ciegas) necesita internet.'
                : (bloqueo ??
                  `Falta ${pendientes.todoPagado ? 'cerrar' : 'cobrar'}: ${decirCuentas(pendientes)}`)}
            </p>
          )}
          <Button variant="outline" disabled={cerrando} onClick={onCerrar}>
            Cancelar
          </Button>
          <RequiereInternet activo={motivo !== null} texto={motivo ?? ''}>
            {/* It can be pressed, and then says what is missing; but it must not look as if that were all. */}
            <Button
              variant={hayPendientes ? 'outline' : 'default'}
              ocupado={cerrando}
              disabled={motivo !== null}
              onClick={cerrar}
            >
              {cerrando ? 'Procesando...' : 'Cerrar Caja'}
            </Button>
          </RequiereInternet>
        </>
      }
    >
      <div className="grid gap-6">
        <p className="flex items-center justify-between gap-3 text-sm text-muted-foreground">
          Abierta: {horaDeApertura(sesion)}
          <ChipEstado tono="exito">En curso</ChipEstado>
        </p>

        {hayPendientes && (
          <div className="grid gap-1 rounded-xl border border-destructive/40 bg-destructive/8 p-4 text-sm">
            <p className="flex items-center gap-2 font-semibold text-destructive">
              <TriangleAlert aria-hidden className="size-4" />
              {pendientes.todoPagado
                ? 'Cuentas ya pagadas en línea, sin cerrar'
                : 'Cuentas pendientes por cobrar'}
            </p>
            <p>{decirCuentas(pendientes, 'mesa(s) con cuenta abierta', 'pedido(s) para llevar')}</p>
            <p>Debes cerrar todas las cuentas antes de cerrar la caja</p>
          </div>
        )}

        <Seccion titulo="Resumen de Ventas">
          <Importes>
            <Importe nombre="Efectivo" monto={conCifras ? dinero(ventas?.cashTotal) : 'Se ve al cerrar'} />
            <Importe nombre="Tarjeta Local (terminal)" monto={dinero(ventas?.cardTotal)} />
            {ventas && ventas.webTotal > 0 && (
              <Importe nombre="Tarjeta Web (Stripe, ya cobrado en línea)" monto={dinero(ventas.webTotal)} />
            )}
            {conCifras && ventas && ventas.otherTotal > 0 && (
              <Importe nombre="Transferencias y apps" monto={dinero(ventas.otherTotal)} />
            )}
            <Importe
              nombre={`Total Ventas (${ventas ? cuantos(ventas.ordersCount, 'orden', 'órdenes') : '…'})`}
              monto={
                conCifras
                  ? dinero(
                      ventas && ventas.cashTotal + ventas.cardTotal + ventas.webTotal + ventas.otherTotal,
                    )
                  : 'Se ve al cerrar'
              }
              destacado
            />
            {conCifras && ventas && ventas.tips > 0 && (
              <Importe nombre="De eso son propinas" monto={dinero(ventas.tips)} />
            )}
          </Importes>
        </Seccion>

        <Seccion titulo="Arqueo de Efectivo">
          {conCifras ? (
            <Importes>
              <Importe nombre="Fondo inicial:" monto={dinero(sesion.opening_balance)} />
              <Importe nombre="+ Ventas en efectivo:" monto={`+${dinero(ventas?.cashTotal)}`} />
              {ventas && ventas.withdrawals > 0 && (
                <Importe nombre="− Retiros:" monto={`−${dinero(ventas.withdrawals)}`} />
              )}
              <Importe nombre="Efectivo esperado:" monto={dinero(ventas?.expectedCash)} destacado />
            </Importes>
          ) : (
            <p className="text-sm text-muted-foreground">
              Cuenta el efectivo de la caja y escribe el total. El sistema calcula la diferencia al cerrar.
            </p>
          )}
          <Campo etiqueta="Efectivo Contado" className="mt-2">
            <EntradaDinero
              valor={conteo.contado}
              onCambio={(contado) => {
                // The confirmation belonged to the amount that was sent. Once another one is
                // typed, an empty drawer has to be asked about again.
                setSinEfectivo(false)
                onConteo({ ...conteo, contado })
              }}
            />
          </Campo>
          {sinEfectivo && (
            <p role="alert" className="rounded-lg bg-warning/12 p-3 text-sm">
              <strong>En este turno sí hubo ventas en efectivo.</strong> Cuenta el efectivo de la caja y
              escríbelo. Si de verdad no hay nada, explica en <strong>Notas</strong> por qué (por ejemplo,
              quién se lo llevó) y vuelve a tocar <strong>Cerrar caja</strong>.
            </p>
          )}
          {conCifras && esImporte(conteo.contado) && ventas && (
            <Diferencia monto={redondearCentavos(leerImporte(conteo.contado) - ventas.expectedCash)} />
          )}
        </Seccion>

        <Seccion titulo="Comida de personal y cortesías de hoy">
          <p className="text-sm">
            Registros de hoy: {consumos ?? '…'}. Si falta alguno, regístralo antes en{' '}
            <a
              href="/pos/consumo"
              target="_blank"
              rel="noreferrer"
              className="text-enfasis underline underline-offset-2"
            >
              Comida y cortesías
            </a>
          </p>
          {cortesias > 0 && (
            <p className="text-sm">
              {cortesias === 1
                ? 'Una cortesía dada al cobrar ya cuenta como registrada: no la registres otra vez.'
                : `${cortesias} cortesías dadas al cobrar ya cuentan como registradas: no las registres otra vez.`}
            </p>
          )}
          <Declaracion
            elegida={declarado === 'registrado'}
            disabled={!registrados}
            onElegir={() => setDeclarado('registrado')}
          >
            Ya está registrado todo lo que comió el personal y lo que se regaló
          </Declaracion>
          <Declaracion
            elegida={declarado === 'ninguno'}
            disabled={Boolean(registrados)}
            onElegir={() => setDeclarado('ninguno')}
          >
            Hoy nadie del equipo comió ni se regaló nada
          </Declaracion>
          <p className="text-xs text-muted-foreground">
            Queda firmado con tu nombre. Lo que no se registre sale como faltante en el inventario.
          </p>
        </Seccion>

        <Campo etiqueta="Notas (opcional)">
          <AreaTexto
            rows={2}
            value={conteo.notas}
            onChange={(evento) => onConteo({ ...conteo, notas: evento.target.value })}
            placeholder="Observaciones del turno..."
          />
        </Campo>
      </div>
    </Dialogo>
  )
}

/** Logs why a figure could not be read: the dialog only shows it as missing, and nobody would learn why. */
function anotar(que: string): (causa: unknown) => never {
  return (causa) => {
    console.error(`Error fetching ${que}:`, causa)
    // Swallowed here, the failure would reach the query as a success without data. As the function
    // returns never, the catch leaves the type of the query's data unchanged.
    throw causa
  }
}

/** Counted since the day on which the shift began: what is eaten after midnight has another date. */
async function contarConsumos(branchId: string | null, desde: string): Promise<number> {
  // With head set, only the number travels and no rows do. A null branch becomes an empty text in
  // the filter.
  const { count } = await clienteBackend
    .from('internal_consumption')
    .select('id', { count: 'exact', head: true })
    .eq('branch_id', branchId ?? '')
    .gte('fecha', desde)
    .throwOnError()
  return count ?? 0
}

/**
 * Accounts of this drawer that were given away when they were charged, which has taken them from the stock. Registered once
 * more, they would leave it twice.
 */
async function contarCortesias(sesion: string): Promise<number> {
  // In ilike the underscore stands for any one character and case is ignored, so both 'Cortesia'
  // and 'cortesía' are found, also in the middle of a longer reason.
  const { data } = await clienteBackend
    .from('orders')
    .select('id, status, is_takeaway, table_id, paid_at')
    .eq('cash_session_id', sesion)
    .eq('status', 'pagado')
    .ilike('discount_reason', '%cortes_a%')
    .throwOnError()
  // Orders with the same key are one account: three orders of which two share a key count as 2.
  // The columns selected above are what claveDeCuenta has to work with.
  return new Set(data.map(claveDeCuenta)).size
}

/**
 * Names the first thing that is missing, or null when the closing may go ahead. With a table open
 * and nothing counted, the cashier hears only about the table; the count comes up at the next
 * press, and the declaration last.
 */
function queFalta(
  pendientes: Parameters<typeof decirCuentas>[0],
  contado: string,
  declarado: string | null,
): string | null {
  const cuentas = decirCuentas(pendientes)
  // An empty text from decirCuentas is taken as no account pending.
  if (cuentas) return `No puedes cerrar caja con cuentas pendientes: ${cuentas}`
  if (!esImporte(contado)) return 'Ingresa el efectivo contado'
  if (!declarado) return 'Falta declarar la comida de personal y las cortesías de hoy'
  return null
}

/**
 * Turns the answer of cerrarCaja into a notice. It changes no state; what the dialog does with the
 * answer is decided in cerrar.
 */
function avisarCierre(cierre: Cierre, vioCifras: boolean): void {
  switch (cierre.tipo) {
    case 'sinEfectivo':
      // No notice here, because the warning inside the dialog already explains what to do.
      return
    case 'rechazada':
      avisar.error(cierre.mensaje, { sobre: SOBRE_EL_CIERRE })
      return
    case 'cuentasAbiertas':
      // The number comes from the answer to this attempt, not from the accounts that the dialog
      // last read.
      avisar.error(`No puedes cerrar caja: hay ${cierre.cuentas.pedidos} cuenta(s) abierta(s).`, {
        sobre: SOBRE_EL_CIERRE,
      })
      return
    case 'cerrada': {
      const { diferencia, resumen } = cierre
      // The sign is told in words, so the amount goes without it: a difference of -50 reads as a
      // Faltante of 50.
      const monto = formatearMoneda(Math.abs(diferencia))
      const { cashTotal, cardTotal, webTotal, otherTotal } = resumen
      // The four ways of paying make up the total: 300 + 200 + 100 + 0 = 600. Tips are not added,
      // since the dialog shows them as a part of that sum.
      const total = cashTotal + cardTotal + webTotal + otherTotal
      const opciones = {
        duracionMs: 10_000,
        // Whoever counted blind was told that he sees these now.
        ...(!vioCifras && {
          descripcion: `Ventas en efectivo: ${formatearMoneda(cashTotal)} · Total: ${formatearMoneda(total)}`,
        }),
      }
      if (diferencia === 0) avisar.exito('Caja cerrada: el efectivo cuadra.', opciones)
      else if (diferencia > 0) avisar.alerta(`Caja cerrada. Sobrante de ${monto}.`, opciones)
      else avisar.alerta(`Caja cerrada. Faltante de ${monto}: quedó registrado.`, opciones)
    }
  }
}

/**
 * Only undefined becomes '…'; a real 0 is shown as money, so nothing sold and not yet read look
 * different.
 */
const dinero = (monto: number | undefined) => (monto === undefined ? '…' : formatearMoneda(monto))

/**
 * Takes counted minus expected: 1480 counted against 1500 gives -20, a Faltante of 20. The caller
 * passes the result through redondearCentavos first, since a trace left by decimal arithmetic, as
 * in 0.1 + 0.2 - 0.3, would miss the comparison with 0.
 */
function Diferencia({ monto }: { readonly monto: number }) {
  // For 0 this would read as Faltante, which is why the text is replaced below in that case.
  const texto = `${monto > 0 ? 'Sobrante' : 'Faltante'}: ${formatearMoneda(Math.abs(monto))}`
  return (
    <p
      className={unirClases(
        'rounded-lg px-3 py-2 text-sm font-semibold tabular-nums',
        monto === 0 ? 'bg-success/12 text-success' : 'bg-warning/12 text-warning',
      )}
    >
      {monto === 0 ? 'Cuadre perfecto' : texto}
    </p>
  )
}

function Seccion({ titulo, children }: { readonly titulo: string; readonly children: ReactNode }) {
  return (
    <section className="grid gap-2">
      <h3 className="font-semibold">{titulo}</h3>
      {children}
    </section>
  )
}

interface DeclaracionProps {
  readonly elegida: boolean
  readonly disabled: boolean
  readonly onElegir: () => void
  readonly children: ReactNode
}

/**
 * Keeps no state of its own: elegida decides both the look and aria-pressed, so a declaration that
 * the dialog takes back shows as not pressed. The classes let a long sentence wrap and the button
 * grow with it.
 */
function Declaracion({ elegida, disabled, onElegir, children }: DeclaracionProps) {
  return (
    <Button
      variant={elegida ? 'default' : 'outline'}
      aria-pressed={elegida}
      disabled={disabled}
      onClick={onElegir}
      className="h-auto min-h-11 justify-start py-2 text-left whitespace-normal"
    >
      {children}
    </Button>
  )
}
